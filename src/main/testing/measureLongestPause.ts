import type { DrivenWindow } from "./DrivenWindow.ts";

/**
 * Starts to measure a renderer. The returned function stops this and returns the longest time during which the renderer
 * was blocked.
 */
export async function measureLongestPause(window: DrivenWindow): Promise<() => Promise<number>> {
  await window.evaluate(`{
    globalThis.longestPause = 0;
    let last = performance.now();
    globalThis.pauseWatch = setInterval(() => {
      longestPause = Math.max(longestPause, performance.now() - last);
      last = performance.now();
    });
  }`);
  return () => window.evaluate<number>("clearInterval(pauseWatch), longestPause");
}
