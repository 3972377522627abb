/** The maximum delay of `setTimeout`. Longer timers would fire at once. */
const LONGEST = 2 ** 31 - 1;

/** Starts a one-shot timer. Returns the function that cancels it. */
export function startTimer(callback: () => void, milliseconds: number): () => void {
  const timer = setTimeout(callback, Math.min(milliseconds, LONGEST));
  return () => clearTimeout(timer);
}
