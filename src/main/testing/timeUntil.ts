import type { DrivenWindow } from "./DrivenWindow.ts";

/** Returns the time from an event in the renderer until the frame after the one in which a condition is true. */
export async function timeUntil(
  window: DrivenWindow,
  event: string,
  condition: string,
  act: () => Promise<unknown>,
): Promise<number> {
  await window.evaluate(`void (window.taken = new Promise((resolve) => addEventListener("${event}", ({ timeStamp }) => {
    const look = () => requestAnimationFrame(${condition} ? () => resolve(performance.now() - timeStamp) : look);
    requestAnimationFrame(look);
  }, { capture: true, once: true })))`);
  await act();
  return window.evaluate<number>("taken");
}
