import { writeFileSync } from "node:fs";
import { join } from "node:path";
import { sleep, unwrap } from "@zorvy/utils";
import type { Benchmark } from "../../scripts/build/benchmark.ts";
import { DrivenApplication, DrivenDocument, makeLongDocument, packBody } from "./testing/index.ts";

/** KEYS names another number of keys to time. */
const KEYS = Number(process.env.KEYS ?? 1000);

/**
 * Notes for each key the time from when it was pressed until the page has painted it and handed the frame over: that is when a
 * task runs that the painting has posted.
 */
const timeKeys = `{
  const { fillRect } = CanvasRenderingContext2D.prototype;
  const { port1, port2 } = new MessageChannel();
  let pressedAt, finish;
  CanvasRenderingContext2D.prototype.fillRect = function (...box) {
    if (pressedAt) port1.postMessage(pressedAt);
    pressedAt = undefined;
    fillRect.apply(this, box);
  };
  port2.onmessage = ({ data }) => finish(performance.now() - data);
  addEventListener("keydown", ({ timeStamp }) => {
    pressedAt = timeStamp;
    window.painted = new Promise((resolve) => { finish = resolve; });
  }, true);
}`;

function makeLongTable(): Uint8Array {
  const cell = (text: string) => `<w:tc><w:p><w:r><w:t>${text}</w:t></w:r></w:p></w:tc>`;
  const rows = Array.from(
    { length: 5000 },
    (_, row) => `<w:tr>${[`Статья ${row}`, "штук", "12,50"].map(cell).join("")}</w:tr>`,
  );
  return packBody(`<w:tbl><w:tblGrid>${'<w:gridCol w:w="3000"/>'.repeat(3)}</w:tblGrid>${rows.join("")}</w:tbl><w:p/>`);
}

/** Works in a window whose caret is in the middle of the file. */
async function inTheMiddleOf<Result>(
  file: Uint8Array,
  work: (window: DrivenDocument) => Promise<Result>,
): Promise<Result> {
  const application = await DrivenApplication.start();
  const path = join(application.folder, "long.docx");
  writeFileSync(path, file);
  const window = await DrivenDocument.of(unwrap(await application.open(path), (reason) => new Error(reason)));
  await window.evaluate(
    `{ const pane = document.querySelector("article"); pane.scrollTop = pane.scrollHeight / 2 + 300; }`,
  );
  await window.selection();
  await window.click("article");
  await window.evaluate(timeKeys);
  const result = await work(window);
  await window.close();
  return result;
}

/** Every 50th key is Enter, and every 11th Backspace. */
function strike(window: DrivenDocument, count: number): Promise<void> {
  const text = "стороны договорились о нижеследующем ";
  if (count % 50 === 49) return window.press("Enter");
  return count % 11 === 10 ? window.press("Backspace") : window.type(text[count % text.length]!);
}

export async function timeTyping(window: DrivenDocument) {
  const times: number[] = [];
  for (let count = 0; count < KEYS; count++) {
    await strike(window, count);
    times.push(await window.evaluate<number>("painted"));
    // A hand doesn't keep time with the frames.
    await sleep(10 + ((count * 7) % 17));
  }
  times.sort((a, b) => a - b);
  return { median: times[times.length >> 1]!, slow: times[Math.floor(times.length * 0.99)]! };
}

async function timeBold(window: DrivenDocument) {
  const time = async (...keys: string[]) => {
    const start = performance.now();
    await window.press(...keys);
    await window.evaluate("painted");
    const taken = performance.now() - start;
    await window.selection();
    return taken;
  };
  return { bold: await time("Mod+KeyA", "Mod+KeyB"), undo: await time("Mod+KeyZ") };
}

/** What the page holds, in megabytes. */
export async function weigh(window: DrivenDocument): Promise<number> {
  const session = await window.session();
  await window.selection();
  await session.ask("HeapProfiler.collectGarbage");
  return (await session.ask("Runtime.getHeapUsage")).usedSize / 2 ** 20;
}

async function weighTyping(window: DrivenDocument) {
  const before = await weigh(window);
  for (let count = 0; count < KEYS * 10; count++) await strike(window, count);
  return { megabytes: (await weigh(window)) - before };
}

/** Benchmarks for the figures that one session in a window gives. */
export function figuresOf<Key extends string>(
  makeFile: () => Uint8Array,
  work: (window: DrivenDocument) => Promise<Record<Key, number>>,
  figures: Record<Key, Pick<Benchmark, "name" | "limit" | "unit">>,
): Benchmark[] {
  let session: Promise<Record<Key, number>> | undefined;
  return (Object.keys(figures) as Key[]).map((key) => ({
    ...figures[key],
    rounds: 1,
    run: async () => (await (session ??= inTheMiddleOf(makeFile(), work)))[key],
  }));
}

export const typingIn = (where: string) => ({
  median: { name: `from key to frame in ${where}: the median`, limit: 16 },
  slow: { name: `from key to frame in ${where}: the 99th percentile`, limit: 50 },
});

export default [
  ...figuresOf(makeLongDocument, timeTyping, typingIn("260 pages")),
  ...figuresOf(makeLongTable, timeTyping, typingIn("5,000 rows")),
  ...figuresOf(makeLongDocument, timeBold, {
    bold: { name: "select all and bold in 260 pages", limit: 2000 },
    undo: { name: "the undo of bold in 260 pages", limit: 2000 },
  }),
  ...figuresOf(makeLongDocument, weighTyping, {
    megabytes: { name: "the memory that 10,000 keys add", limit: 30, unit: "MB" },
  }),
] satisfies Benchmark[];
