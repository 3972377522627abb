import type { Benchmark } from "../../scripts/build/benchmark.ts";
import {
  DrivenApplication,
  DrivenDocument,
  makeLongDocument,
  packBody,
  strike,
  timeTyping,
  watchKeys,
} from "./testing/index.ts";
import { KEYS } from "./testing/timeTyping.ts";

/** As contracts have it: a cell for each dozen rows, and rows that repeat the table's own margins. */
function makeLongTable(): Uint8Array {
  const cell = (text: string, merge = "") =>
    `<w:tc><w:tcPr>${merge}</w:tcPr><w:p><w:r><w:t>${text}</w:t></w:r></w:p></w:tc>`;
  const margins =
    '<w:tblPrEx><w:tblCellMar><w:top w:w="0" w:type="dxa"/><w:bottom w:w="0" w:type="dxa"/></w:tblCellMar></w:tblPrEx>';
  const rows = Array.from({ length: 5000 }, (_, row) => {
    const group = row % 12 ? cell("", "<w:vMerge/>") : cell(`Раздел ${row / 12}`, '<w:vMerge w:val="restart"/>');
    return `<w:tr>${margins}${group}${[`Статья ${row}`, "12,50"].map((text) => cell(text)).join("")}</w:tr>`;
  });
  return packBody(`<w:tbl><w:tblGrid>${'<w:gridCol w:w="3000"/>'.repeat(3)}</w:tblGrid>${rows.join("")}</w:tbl><w:p/>`);
}

/** Works in a window whose caret is in the middle of the file. */
async function inTheMiddleOf<Result>(
  file: Uint8Array,
  work: (window: DrivenDocument) => Promise<Result>,
): Promise<Result> {
  const application = await DrivenApplication.start();
  const window = await DrivenDocument.of(await application.openFile("long.docx", file));
  await window.evaluate(
    `{ const pane = document.querySelector("article"); pane.scrollTop = pane.scrollHeight / 2 + 300; }`,
  );
  await window.selection();
  await window.click("article");
  await watchKeys(window);
  const result = await work(window);
  await window.close();
  return result;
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
