/*
 * Measures what automatic recovery copies cost in a long document: the longest pause of its
 * window, and the memory gained over 20 copies. Each benchmark prepares its own changed document
 * and closes the window at the end. Typing a letter triggers a copy, and a newer file time shows
 * that it has been written.
 */
import { statSync } from "node:fs";
import type { Benchmark } from "../../scripts/build/benchmark.ts";
import {
  DrivenApplication,
  type DrivenWindow,
  findRecoveryCopies,
  makeLongDocument,
  measureLongestPause,
  waitFor,
} from "./testing/index.ts";
import { rendererMegabytes, workerMegabytes } from "./testing/processes.ts";

/** Opens a document with 260 pages and changes it. */
async function openChanged(): Promise<DrivenWindow> {
  const application = await DrivenApplication.start();
  const window = await application.openFile(`${Date.now()}.docx`, makeLongDocument());
  await window.waitFor(`performance.getEntriesByName("document-laid-out").length`);
  await window.type("x");
  await waitFor("the change", () => window.window.title().endsWith(")"));
  return window;
}

async function writeCopies(window: DrivenWindow, count: number): Promise<void> {
  // The 0 keeps the result a number when there is no copy yet. Without it, Math.max would return
  // -Infinity.
  const latest = () => Math.max(0, ...findRecoveryCopies().map((path) => statSync(path).mtimeMs));
  for (let written = 0; written < count; written++) {
    // Read before typing, so that a copy written quickly is still seen as newer.
    const before = latest();
    await window.type("x");
    await waitFor("a copy", () => latest() > before);
  }
}

/**
 * Returns the memory that the renderer and the main process use after garbage collection, and all memory of the worker.
 */
async function megabytes(window: DrivenWindow): Promise<number> {
  const page = await rendererMegabytes(window);
  globalThis.gc?.();
  const { heapUsed, external } = process.memoryUsage();
  // The two heap figures are in bytes and are converted to megabytes before they are added to the
  // others.
  return page + (heapUsed + external) / 1024 ** 2 + workerMegabytes("VmRSS");
}

export default [
  {
    name: "a recovery copy of 260 pages: the longest pause of their window",
    limit: 50,
    prepare: openChanged,
    async run(window) {
      const longestPause = await measureLongestPause(window);
      await writeCopies(window, 1);
      return longestPause().finally(() => window.close());
    },
  },
  {
    name: "20 more recovery copies of 260 pages: the memory that page, worker and main process gain",
    limit: 30,
    unit: "MB",
    rounds: 1,
    prepare: openChanged,
    async run(window) {
      // The first copy is made before the measurement, so that what is set up only once doesn't
      // count as growth.
      await writeCopies(window, 1);
      const before = await megabytes(window);
      await writeCopies(window, 20);
      // The window is closed even if the second measurement fails, and only after it has ended.
      return (await megabytes(window).finally(() => window.close())) - before;
    },
  },
] satisfies Benchmark<DrivenWindow>[];
