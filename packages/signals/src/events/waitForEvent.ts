import { startTimer } from "@zorvy/utils";

export interface WaitForEventOptions {
  signal?: AbortSignal;
  /** In milliseconds; without it the wait has no end. */
  timeout?: number;
  onAbort?: () => void;
}

/** Waits for the next event of that name. It never rejects: the result says what ended the wait. */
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
