/*
 * Measures search and spelling in a long document: finding a word and a single letter, replacing
 * all matches, the delay until the first spelling marks, and typing while both kinds of marks are
 * shown. The search steps share one window and one search bar, so their order matters. The text of
 * the match counter tells when a search or a replacement is done.
 */
import type { Benchmark } from "../../scripts/build/benchmark.ts";
import { DrivenApplication, type DrivenDocument, makeLongDocument, timeTyping } from "./testing/index.ts";
import { timeUntil } from "./testing/timeUntil.ts";
import { typingBenchmarksIn, windowBenchmarks } from "./typing.bench.ts";

const COUNT = `document.querySelector('[data-testid="search-count"]').textContent`;

async function timeSearch(window: DrivenDocument) {
  await window.press("Mod+KeyH");
  // Clears the previous query before the clock starts. The time then runs from the input until the
  // counter has the form "… из …".
  const find = async (text: string) => {
    await window.press("Mod+KeyH", "Backspace");
    return timeUntil(window, "input", `/ из /.test(${COUNT})`, () => window.insertText(text));
  };
  const [first, letter] = [await find("вор"), await find("о")];
  // Not timed: it sets the query for the replacement below.
  await find("срок");
  await window.press("Tab");
  await window.type("день");
  // A counter without digits means that no match is left, so the replacement has finished.
  const replace = await timeUntil(window, "click", `!/\\d/.test(${COUNT})`, () =>
    window.click('[data-testid="replace-all"]'),
  );
  return { first, letter, replace };
}

/** Nearly every word of the long document is misspelt, and one in ten matches the search. */
async function timeTypingAmongMarks(window: DrivenDocument) {
  await window.press("Mod+KeyF");
  await window.insertText("вор");
  await window.waitFor(`document.querySelector('[data-layer="spelling"]') && / из /.test(${COUNT})`);
  // Moves the focus from the search bar to the text, while the search marks stay.
  await window.click("article");
  return timeTyping(window);
}

async function timeFirstMarks(): Promise<number> {
  const application = await DrivenApplication.start();
  const window = await application.openFile("long.docx", makeLongDocument());
  const startOf = (mark: string) => window.waitFor<number>(`performance.getEntriesByName("${mark}")[0]?.startTime`);
  // Both times come from the same page's clock, so starting the application and opening the file
  // cancel out.
  const taken = (await startOf("spelling-first-marks")) - (await startOf("document-first-page"));
  await window.close();
  return taken;
}

export default [
  ...windowBenchmarks(makeLongDocument, timeSearch, {
    first: { name: "the first search in 260 pages", limit: 500 },
    letter: { name: "a search for one common letter in 260 pages", limit: 500 },
    replace: { name: "replace all, 11,000 times, in 260 pages", limit: 3000 },
  }),
  { name: "from the first page to its spelling marks", limit: 1500, rounds: 3, run: timeFirstMarks },
  ...windowBenchmarks(
    makeLongDocument,
    timeTypingAmongMarks,
    typingBenchmarksIn("260 pages with the search bar and spelling marks"),
  ),
] satisfies Benchmark[];
