import { sleep } from "@zorvy/utils";
import type { Benchmark } from "../../scripts/build/benchmark.ts";
import { benchmarkCreator } from "./testing/benchmarkCreator.ts";
import { DrivenApplication, DrivenWorkbook, makeFormattedWorkbook, waitFor } from "./testing/index.ts";

const ROWS = 50_000;
/** How often a single key is pressed. */
const KEYS = 60;
/** With twenty columns, these are 100,000 cells. */
const COPIED = "A2:T5001";
const PASTED = "X2";

/** Measures the time from each key press until the frame with its result is complete. */
const WATCH_KEYS = `addEventListener("keydown", ({ timeStamp }) => {
  window.painted = new Promise((resolve) => {
    const { port1, port2 } = new MessageChannel();
    port2.onmessage = () => resolve(performance.now() - timeStamp);
    requestAnimationFrame(() => port1.postMessage(0));
  });
}, true)`;

/** The renderer is blocked until the system has received the copy. */
const WATCH_COPY = `addEventListener("copy", () => (window.isCopied = true), true)`;

async function open(): Promise<DrivenWorkbook> {
  const application = await DrivenApplication.start();
  const bytes = await makeFormattedWorkbook(ROWS, 1000);
  const window = await DrivenWorkbook.of(await application.openFile("ведомость.xlsx", bytes));
  await window.resize(1400, 900);
  await window.evaluate(WATCH_KEYS);
  await window.evaluate(WATCH_COPY);
  // The rows are still being measured.
  await sleep(3000);
  return window;
}

async function goTo(window: DrivenWorkbook, range: string): Promise<void> {
  await window.click(".zrv-name-box");
  await window.type(`${range}\n`);
}

async function work() {
  const window = await open();
  const timeKey = async (key: string) => {
    await window.press(key);
    return window.evaluate<number>("painted");
  };
  /**
   * Returns the median of many times. The pauses between them vary, so that the keys aren't synchronized with the
   * frames.
   */
  const timeOften = async (strike: (count: number) => Promise<number>) => {
    const times: number[] = [];
    for (let count = 0; count < KEYS; count++) {
      times.push(await strike(count));
      await sleep(10 + ((count * 7) % 17));
    }
    return times.sort((a, b) => a - b)[KEYS >> 1]!;
  };
  /** Measures the time until the key's command is complete and the renderer has finished another frame. */
  const timeUntil = async (key: string, isDone: () => Promise<boolean>) => {
    const start = performance.now();
    await window.press(key);
    await waitFor(key, isDone);
    await window.evaluate("new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)))");
    return performance.now() - start;
  };
  const isEmpty = async (address: string) => !(await window.cell(address));

  await goTo(window, "B10");
  const arrow = await timeOften((count) => timeKey(["ArrowDown", "ArrowRight", "ArrowUp", "ArrowLeft"][count % 4]!));
  const character = await timeOften(() => timeKey("Digit7"));
  await window.press("Escape");
  await goTo(window, "W10");
  const commit = await timeOften(async () => {
    await window.type("7");
    return timeKey("Enter");
  });
  const selectAll = await timeKey("Mod+KeyA");

  await goTo(window, COPIED);
  const copy = await timeUntil("Mod+KeyC", () => window.evaluate("!!window.isCopied"));
  await goTo(window, PASTED);
  const paste = await timeUntil("Mod+KeyV", async () => !(await isEmpty("AQ5001")));
  await sleep(1000);
  const undo = await timeUntil("Mod+KeyZ", () => isEmpty("AQ5001"));
  await sleep(1000);
  await goTo(window, "1:1");
  const first = JSON.stringify((await window.cell("A1"))?.v);
  const insert = await timeUntil("Mod+Equal", async () => JSON.stringify((await window.cell("A2"))?.v) === first);
  await window.close();
  return { arrow, character, commit, selectAll, copy, paste, undo, insert };
}

const figure = benchmarkCreator("in a million cells", work, 1);

export default [
  figure("from an arrow key to its frame", "arrow", 16),
  figure("from a typed character to its frame", "character", 16),
  figure("from Enter to the frame with the new value", "commit", 50),
  figure("selecting all", "selectAll", 50),
  figure("copying 100,000 cells", "copy", 1000),
  figure("pasting them", "paste", 2000),
  figure("undoing that", "undo", 1000),
  figure("inserting a row at the top", "insert", 500),
] satisfies Benchmark[];
