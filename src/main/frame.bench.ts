/*
 * Measures in milliseconds how quickly the parts around a document respond. Each round starts an
 * application, opens a short letter, waits for the menu bar and then runs one measurement, so
 * nothing is left over in the window from an earlier round. The times are taken by scripts inside
 * the page, which keeps the cost of driving it from outside out of the result.
 */
import type { Benchmark } from "../../scripts/build/benchmark.ts";
import { DrivenApplication, type DrivenWindow, makeDocument } from "./testing/index.ts";

/**
 * Subtracts the first entries with these names, so marks at 400 and 520 give 120. Both must exist
 * already.
 */
const between = (from: string, to: string) =>
  `performance.getEntriesByName("${to}")[0].startTime - performance.getEntriesByName("${from}")[0].startTime`;

/** From a real press until the frame with the menu has been painted. */
const timeNextMenu = `void addEventListener("pointerdown", async ({ timeStamp }) => {
  const isShown = () => document.querySelector(".tessel-menu")?.checkVisibility({ opacityProperty: true });
  do await new Promise(requestAnimationFrame); while (!isShown());
  setTimeout(() => (window.opening = performance.now() - timeStamp));
}, { once: true })`;

/** After its first click, this button only changes its own state. */
const timeSwitching = `(async () => {
  const button = document.querySelector('[data-action="fitWidth"]');
  const times = [];
  for (let click = 0; click < 40; click++) {
    const start = performance.now();
    button.click();
    await 0;
    times.push(performance.now() - start);
    await new Promise(requestAnimationFrame);
  }
  return times.sort((a, b) => a - b)[20];
})()`;

function inNewWindow(name: string, limit: number, measure: (window: DrivenWindow) => Promise<number>): Benchmark {
  return {
    name: `the frame: ${name}`,
    limit,
    rounds: 3,
    async run() {
      const application = await DrivenApplication.start();
      const window = await application.openFile("letter.docx", makeDocument(["Короткое письмо"]));
      await window.find("[role=menubar]");
      // The window is closed even if the measurement fails.
      return measure(window).finally(() => window.close());
    },
  };
}

export default [
  inNewWindow("from the first page until it answers", 250, (window) =>
    window.evaluate(between("document-first-page", "frame-shown")),
  ),
  inNewWindow("the first menu opens", 100, async (window) => {
    // The listener must be in place before the click, as it measures from that one press.
    await window.evaluate(timeNextMenu);
    await window.choose("format");
    return window.waitFor<number>("window.opening");
  }),
  inNewWindow("one action changes its state", 2, (window) => window.evaluate(timeSwitching)),
] satisfies Benchmark[];
