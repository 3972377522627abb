/*
 * Benchmarks popups in a gallery page: some entries time how soon a popup shows after a press, and
 * one measures the memory that 500 menu cycles leave behind. The timing entries get their window
 * from `prepare`, while the memory entry opens its own in `run` and subtracts two heap readings,
 * so that what the page held beforehand cancels out.
 */
import type { DrivenWindow } from "@zorvy/main/testing";
import type { Benchmark } from "../../../scripts/build/benchmark.ts";
import { openGallery } from "./testing/openGallery.ts";

/** Measures the time from a press on a control until its popup is painted, in a page that hasn't opened any yet. */
function opening(name: string, testId: string): Benchmark<DrivenWindow> {
  return {
    name: `design system: ${name} opens`,
    limit: 100,
    prepare: () => openGallery(),
    async run(window) {
      // Must be installed before the click, whose press starts the frame loop. The timeout lets
      // the frame that shows the popup be painted before the clock is read.
      await window.evaluate(`void addEventListener("pointerdown", async ({ timeStamp }) => {
        const isShown = () => document.querySelector(".tessel-positioner")?.checkVisibility({ opacityProperty: true });
        do await new Promise(requestAnimationFrame); while (!isShown());
        setTimeout(() => (window.opening = performance.now() - timeStamp));
      }, { once: true })`);
      await window.click(`[data-testid="${testId}"]`);
      return window.waitFor<number>("window.opening");
    },
  };
}

async function openAndCloseMenus(window: DrivenWindow, times: number): Promise<void> {
  // Later rounds don't repeat this, so Escape has to bring the focus back to the button before the
  // next ArrowDown.
  await window.evaluate(`document.querySelector('[data-testid="file-menu"]').focus()`);
  const until = (condition: string) =>
    window.evaluate(`(async () => { while (!(${condition})) await new Promise(requestAnimationFrame); })()`);
  for (let time = 0; time < times; time++) {
    await window.press("ArrowDown");
    await until(`document.activeElement.closest(".tessel-menu")`);
    await window.press("Escape");
    await until(`!document.querySelector(".tessel-menu")`);
  }
}

async function keptMegabytes(window: DrivenWindow): Promise<number> {
  const session = await window.session();
  // Without a collection, unreachable menus would count as kept.
  await session.ask("HeapProfiler.collectGarbage");
  const { usedSize, embedderHeapUsedSize } = await session.ask("Runtime.getHeapUsage");
  return (usedSize + embedderHeapUsedSize) / 2 ** 20;
}

export default [
  opening("a menu", "file-menu"),
  opening("a list of 300 fonts", "font"),
  opening("the palette", "text-color-options"),
  {
    name: "design system: what 500 opened and closed menus keep",
    limit: 5,
    unit: "MB",
    rounds: 1,
    async run() {
      const window = await openGallery();
      const before = await keptMegabytes(window);
      await openAndCloseMenus(window, 500);
      return (await keptMegabytes(window)) - before;
    },
  },
] satisfies Benchmark[];
