import type { DrivenWindow } from "./DrivenWindow.ts";

/**
 * Begins to watch a page. The returned function ends that, and tells the longest time for which no timer had its turn.
 */
export async function watchPauses(window: DrivenWindow): Promise<() => Promise<number>> {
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
