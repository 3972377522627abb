import { getWaitLimit } from "@zorvy/utils/testing";
import type { DrivenWindow } from "./DrivenWindow.ts";

/** Records the lengths of a renderer's frames until they are read. */
const WATCH_FRAMES = `{
  const frames = globalThis.frames_ = [];
  let last = performance.now();
  const note = () => {
    const now = performance.now();
    frames.push(now - last);
    last = now;
    if (globalThis.frames_ === frames) requestAnimationFrame(note);
  };
  requestAnimationFrame(note);
}`;

/** Returns the lengths of a renderer's frames during an action, in ascending order. */
export async function framesDuring(window: DrivenWindow, act: () => Promise<unknown>): Promise<number[]> {
  await window.evaluate(WATCH_FRAMES);
  await act();
  return window.evaluate<number[]>(
    `(() => { const frames = frames_.slice(2).sort((a, b) => a - b); frames_ = undefined; return frames; })()`,
  );
}

/**
 * Returns the time from a user event to the frame after the one that paints its result. With a selector, it waits for
 * the first frame that contains such an element.
 */
export async function timeToPaint(
  window: DrivenWindow,
  event: "keydown" | "pointerdown",
  act: () => Promise<unknown>,
  selector = "body",
): Promise<number> {
  await window.evaluate(`void (globalThis.painted_ = new Promise((resolve) => addEventListener("${event}", ({ timeStamp }) => {
    const look = () => requestAnimationFrame(() => {
      if (!document.querySelector(${JSON.stringify(selector)})) look();
      else setTimeout(() => resolve(performance.now() - timeStamp));
    });
    look();
  }, { once: true, capture: true })))`);
  await act();
  const time = await window.evaluate<number | undefined>(
    `Promise.race([painted_, new Promise((resolve) => setTimeout(resolve, ${getWaitLimit()}))])`,
  );
  if (time === undefined) throw new Error(`Waited in vain for ${selector} after a ${event}`);
  return time;
}
