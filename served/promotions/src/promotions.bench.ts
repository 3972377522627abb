/*
 * Measures what promotions cost the page: the longest task while one appears, the delay of a key
 * under an animated one, and what remains in memory after many. The measuring code mostly runs
 * inside the page as strings, so that the connection to the window isn't timed. The two benchmarks
 * of remains come from `kept`, which compares two states of one window.
 */
import type { DrivenWindow } from "@zorvy/main/testing";
import type { Benchmark } from "../../../scripts/build/benchmark.ts";
import { openPromo } from "./testing/openPromo.ts";

const openPage = () => openPromo({ format: "topline" });

/** Shows and closes promotions of all desktop formats in turn. */
const showAndClose = (window: DrivenWindow, times: number) =>
  window.evaluate(`(async () => {
    const formats = ["popup", "cornerPopup", "multistepPopup", "sideSheet", "tooltip", "fullscreen", "topline"];
    const frames = async (count) => { while (count--) await new Promise(requestAnimationFrame); };
    for (let time = 0; time < ${times}; time++) {
      await gallery.show({ format: formats[time % formats.length], promo: { name: "promo" + time } });
      await frames(3);
      gallery.promos.forEach((promo) => gallery.close(promo));
      await frames(1);
    }
    gallery.events.length = 0;
    // Whatever leaves with an animation has left then.
    await new Promise((resolve) => setTimeout(resolve, 1000));
  })()`);

/**
 * Garbage is collected first, so that the heap contains what is still referenced rather than what
 * awaits collection. The heap size includes the memory of the embedder and is converted from
 * bytes.
 */
async function measureKept(window: DrivenWindow): Promise<{ megabytes: number; listeners: number }> {
  const session = await window.session();
  await session.ask("Performance.enable");
  await session.ask("HeapProfiler.collectGarbage");
  const { usedSize, embedderHeapUsedSize } = await session.ask("Runtime.getHeapUsage");
  const { metrics } = await session.ask("Performance.getMetrics");
  const listeners = metrics.find(({ name }) => name === "JSEventListeners")!.value;
  return { megabytes: (usedSize + embedderHeapUsedSize) / 2 ** 20, listeners };
}

/** Measures what remains after 200 promotions, compared to the first ones. */
function kept(what: "megabytes" | "listeners", limit: number, unit: string): Benchmark {
  return {
    name: `promotions: ${what} that 200 shown and closed ones keep`,
    limit,
    unit,
    rounds: 1,
    async run() {
      const window = await openPage();
      // 14 promotions go through the seven formats twice. Whatever is loaded or cached on first
      // use is then part of the baseline, and the difference shows what the next 200 add.
      await showAndClose(window, 14);
      const before = (await measureKept(window))[what];
      await showAndClose(window, 200);
      return (await measureKept(window))[what] - before;
    },
  };
}

export default [
  {
    name: "promotions: the longest task while a popup appears",
    limit: 50,
    prepare: openPage,
    // The list starts with 0 because `Math.max` of nothing is `-Infinity`, and there may be no
    // long task. The wait lets the observer report tasks after the popup has been shown.
    run: (window) =>
      window.evaluate(`(async () => {
        const tasks = [0];
        new PerformanceObserver((list) => tasks.push(...list.getEntries().map(({ duration }) => duration)))
          .observe({ entryTypes: ["longtask"] });
        await gallery.show({ format: "popup" });
        await new Promise((resolve) => setTimeout(resolve, 500));
        return Math.max(...tasks);
      })()`),
  },
  {
    name: "promotions: a key is painted under an animated corner popup",
    limit: 16,
    rounds: 30,
    async prepare() {
      const window = await openPromo({ format: "cornerPopup", promo: { animationNames: ["turning"] } });
      await window.click("#document");
      await window.type("a");
      return window;
    },
    // `timeStamp` is when the key event occurred. A timer set within the animation frame runs
    // after that frame's work, so the difference includes rendering. `once` keeps listeners from
    // piling up over the rounds.
    async run(window) {
      await window.evaluate(`void addEventListener("keydown", ({ timeStamp }) => {
        requestAnimationFrame(() => setTimeout(() => (window.painting = performance.now() - timeStamp)));
      }, { once: true })`);
      await window.type("a");
      return window.waitFor("window.painting");
    },
  },
  kept("listeners", 1, "listeners"),
  kept("megabytes", 5, "MB"),
] satisfies Benchmark[];
