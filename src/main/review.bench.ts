/*
 * Measures the review panel on a long document with thousands of tracked changes: the script
 * memory it adds, typing while it is open, and accepting all changes and undoing that. One run
 * takes these in a fixed order in one window, as each step starts from the state that the previous
 * one left.
 */
import type { Benchmark } from "../../scripts/build/benchmark.ts";
import { type DrivenDocument, timeTyping } from "./testing/index.ts";
import { makeReviewedDocument } from "./testing/makeDocument.ts";
import { scriptMegabytes, typingBenchmarksIn, windowBenchmarks } from "./typing.bench.ts";

async function review(window: DrivenDocument) {
  // Taken before the panel opens, so that the subtraction below leaves what opening it added.
  const closed = await scriptMegabytes(window);
  await window.choose("review", "showReviewPanel");
  await window.find("[data-card]");
  const megabytes = (await scriptMegabytes(window)) - closed;
  // The panel has the focus.
  await window.press("Escape", "Mod+Shift+KeyE");
  const keys = await timeTyping(window);

  const time = async (act: () => Promise<void>, hasChanges: boolean) => {
    const start = performance.now();
    await act();
    // The button for the next change is enabled while changes remain: false is expected after
    // accepting all, true after the undo.
    await window.waitFor(`!!document.querySelector("[data-action=nextChange]:enabled") === ${hasChanges}`);
    // A timeout set in an animation frame runs after that frame, so the time includes rendering.
    await window.evaluate("new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)))");
    const taken = performance.now() - start;
    await window.selection();
    return taken;
  };
  await window.click("[data-menu=review]");
  // The menu is already open when the clock starts, so opening it isn't timed.
  await window.find("[data-action=acceptAllChanges]");
  const accept = await time(() => window.click("[data-action=acceptAllChanges]"), false);
  return { ...keys, megabytes, accept, undo: await time(() => window.press("Mod+KeyZ"), true) };
}

export default windowBenchmarks(makeReviewedDocument, review, {
  ...typingBenchmarksIn("260 pages under review, with the panel open"),
  megabytes: { name: "the memory that the review panel adds for 6,000 cards", limit: 50, unit: "MB" },
  accept: { name: "review: accept all of 5,000 changes", limit: 3000 },
  undo: { name: "review: the undo of accepting 5,000 changes", limit: 3000 },
}) satisfies Benchmark[];
