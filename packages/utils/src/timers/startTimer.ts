/** Starts a one-shot timer and returns the function that cancels it; cancelling a fired timer does nothing. */
export function startTimer(callback: () => void, milliseconds: number): () => void {
  const timer = setTimeout(callback, milliseconds);
  return () => clearTimeout(timer);
}
