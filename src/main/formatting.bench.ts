import type { Benchmark } from "../../scripts/build/benchmark.ts";
import { DrivenApplication, type DrivenWindow, makeLongDocument } from "./testing/index.ts";

/** Opens a document with 260 pages and selects everything. */
async function selectAll(): Promise<DrivenWindow> {
  const application = await DrivenApplication.start();
  const window = await application.openFile("formatted.docx", makeLongDocument());
  await window.waitFor(`performance.getEntriesByName("document-laid-out").length`);
  await window.press("Mod+KeyA");
  await window.find('[data-action="bold"][aria-pressed="mixed"]');
  return window;
}

/** The pixels of a strip across the first lines of the first page. */
const firstLines = `document.querySelector(".zrv-page canvas").getContext("2d").getImageData(0, 150, 700, 8).data.join()`;

/** Returns the time from a key press until the page changes. */
async function timeKey(window: DrivenWindow, key: string): Promise<number> {
  const before = await window.evaluate(firstLines);
  const start = performance.now();
  await window.press(key);
  while ((await window.evaluate(`new Promise(requestAnimationFrame).then(() => ${firstLines})`)) === before);
  return performance.now() - start;
}

function timed(name: string, keys: readonly string[]): Benchmark<DrivenWindow> {
  return {
    name,
    limit: 2_000,
    rounds: 3,
    prepare: selectAll,
    async run(window) {
      let time = 0;
      for (const key of keys) time = await timeKey(window, key);
      await window.close();
      return time;
    },
  };
}

export default [
  timed("formatting 260 pages: bold, until it shows", ["Mod+KeyB"]),
  timed("formatting 260 pages: the undo of bold, until it shows", ["Mod+KeyB", "Mod+KeyZ"]),
  {
    name: "formatting 260 pages: handling a key that changes their selection",
    limit: 8,
    rounds: 1,
    prepare: selectAll,
    async run(window) {
      // This listener runs after the renderer's own listeners and everything that they trigger. Painting happens later.
      await window.evaluate(`{
        globalThis.keyTimes = [];
        addEventListener("keydown", ({ timeStamp }) => keyTimes.push(performance.now() - timeStamp), true);
      }`);
      await window.press(...Array.from({ length: 100 }, () => "Shift+ArrowLeft"));
      const times = await window.evaluate<number[]>("keyTimes");
      await window.close();
      return times.sort((a, b) => a - b)[times.length >> 1];
    },
  },
] satisfies Benchmark<DrivenWindow>[];
