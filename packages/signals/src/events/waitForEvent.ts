import { startTimer } from "@zorvy/utils";

export interface WaitForEventOptions {
  signal?: AbortSignal;
  /** In milliseconds; unlimited by default. */
  timeout?: number;
  onAbort?: () => void;
}

/** Waits for the next event with this name. Never rejects: the result says what has ended the wait. */
export function waitForEvent(
  target: EventTarget,
  name: string,
  { signal, timeout, onAbort }: WaitForEventOptions = {},
): Promise<"event" | "aborted" | "timeout"> {
  return new Promise((resolve) => {
    const subscriptions = new AbortController();
    let stopTimer: (() => void) | undefined;
    const finish = (outcome: "event" | "aborted" | "timeout") => {
      subscriptions.abort();
      stopTimer?.();
      resolve(outcome);
      if (outcome === "aborted") onAbort?.();
    };
    if (signal?.aborted) return finish("aborted");
    const options = { once: true, signal: subscriptions.signal };
    target.addEventListener(name, () => finish("event"), options);
    signal?.addEventListener("abort", () => finish("aborted"), options);
    if (timeout !== undefined) stopTimer = startTimer(() => finish("timeout"), timeout);
  });
}
