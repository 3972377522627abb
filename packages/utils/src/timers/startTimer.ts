/** The longest time that timers know. What is longer would end at once. */
const LONGEST = 2 ** 31 - 1;

/** Starts a one-shot timer and returns the function that cancels it; cancelling a fired timer does nothing. */
export function startTimer(callback: () => void, milliseconds: number): () => void {
  const timer = setTimeout(callback, Math.min(milliseconds, LONGEST));
  return () => clearTimeout(timer);
}
