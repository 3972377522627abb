import { sleep } from "@zorvy/utils";
import type { DrivenDocument } from "./DrivenDocument.ts";

/** The number of measured key presses. The environment variable KEYS changes it. */
export const KEY_COUNT = Number(process.env.KEYS ?? 1000);

/**
 * Measures the time from each key press until the page has painted its result and submitted the frame. A task that is
 * posted during painting runs at that moment.
 */
const noteKeys = `{
  const { fillRect } = CanvasRenderingContext2D.prototype;
  const { port1, port2 } = new MessageChannel();
  let pressedAt, finish;
  // The editor may still hold back the first keys, which are not measured then.
  window.painted = Promise.resolve(0);
  CanvasRenderingContext2D.prototype.fillRect = function (...box) {
    if (pressedAt) port1.postMessage(pressedAt);
    pressedAt = undefined;
    fillRect.apply(this, box);
  };
  port2.onmessage = ({ data }) => finish(performance.now() - data);
  addEventListener("keydown", ({ timeStamp }) => {
    pressedAt = timeStamp;
    window.painted = new Promise((resolve) => { finish = resolve; });
  }, true);
}`;

/** Resolves to `null` for a key that changes nothing visible, such as Backspace at the start of a cell. */
const PAINTED = "Promise.race([painted, new Promise((resolve) => setTimeout(resolve, 1000, null))])";

/** Makes the renderer measure the time of each key press, for `timeTyping`. */
export async function recordKeyTimes(window: DrivenDocument): Promise<void> {
  await window.evaluate(noteKeys);
}

/** Every 50th key is Enter, and every 11th is Backspace. */
export function pressTypicalKey(window: DrivenDocument, count: number): Promise<void> {
  const text = "стороны договорились о нижеследующем ";
  if (count % 50 === 49) return window.press("Enter");
  return count % 11 === 10 ? window.press("Backspace") : window.type(text[count % text.length]!);
}

export async function timeTyping(window: DrivenDocument) {
  const times: number[] = [];
  for (let count = 0; count < KEY_COUNT; count++) {
    await pressTypicalKey(window, count);
    const time = await window.evaluate<number | null>(PAINTED);
    if (time !== null) times.push(time);
    // The pauses vary, so that the keys aren't synchronized with the frames.
    await sleep(10 + ((count * 7) % 17));
  }
  times.sort((a, b) => a - b);
  return { median: times[times.length >> 1]!, slow: times[Math.floor(times.length * 0.99)]! };
}
