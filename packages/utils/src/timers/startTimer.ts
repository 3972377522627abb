/** The maximum delay of `setTimeout`. Longer timers would fire at once. */
const MAX_DELAY_MS = 2 ** 31 - 1;

/** Starts a one-shot timer. Returns the function that cancels it. */
export function startTimer(callback: () => void, milliseconds: number): () => void {
  const timer = setTimeout(callback, Math.min(milliseconds, MAX_DELAY_MS));
  return () => clearTimeout(timer);
}
