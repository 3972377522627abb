/*
 * Measures how long the window stalls while a word is searched in the tree of a long document. The
 * preparation opens the document and the tree and leaves the focus in the search field, which the
 * measured run relies on when it types.
 */
import { DeveloperTools } from "@zorvy/desktop";
import { DrivenApplication, type DrivenWindow, makeLongDocument, measureLongestPause } from "@zorvy/main/testing";
import { sleep } from "@zorvy/utils";
import type { Benchmark } from "../../../../scripts/build/benchmark.ts";

async function openTree(): Promise<DrivenWindow> {
  const application = await DrivenApplication.start({ devtools: new DeveloperTools() });
  const window = await application.openFile("searched.docx", makeLongDocument());
  await window.waitFor(`performance.getEntriesByName("document-laid-out").length`);
  // Waits until the code for PDF files has been loaded in the background, so that this doesn't affect the measurement.
  await sleep(8000);
  await window.choose("help", "toggleDevtools");
  await window.click('.zrv-devtools-launchers [aria-label="Document Tree"]');
  await window.click(".zrv-devtools-tree input");
  return window;
}

export default [
  {
    name: "searching the tree of 260 pages: the longest pause",
    limit: 50,
    rounds: 1,
    prepare: openTree,
    async run(window: DrivenWindow) {
      // Measuring has to begin before the typing, or the pauses caused by the first keys would be
      // missed.
      const longestPause = await measureLongestPause(window);
      await window.type("дого");
      // Waits for a result that consists of digits only and for lines that all contain the word.
      // The second condition alone would also hold for an empty list.
      await window.waitFor(`/^\\d+$/.test(document.querySelector(".zrv-devtools-tree output")?.textContent) &&
        [...document.querySelectorAll(".zrv-devtools-tree-line")].every((line) => line.textContent.includes("дого"))`);
      const pause = await longestPause();
      await window.close();
      return pause;
    },
  },
] satisfies Benchmark[];
