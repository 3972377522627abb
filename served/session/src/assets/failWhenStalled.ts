import { TransientNetworkError } from "@zorvy/session-client";
import { withTimeout } from "@zorvy/utils";

const STALL_TIMEOUT_MS = 30_000;

/**
 * Fails a server's stream if no data arrives for `STALL_TIMEOUT_MS`, because a broken connection isn't always reported.
 * All failures are network errors, like those of requests.
 */
export function failWhenStalled(stream: ReadableStream<Uint8Array>): ReadableStream<Uint8Array> {
  const reader = stream.getReader();
  return new ReadableStream({
    async pull(controller) {
      try {
        const next = withTimeout(reader.read(), STALL_TIMEOUT_MS, () => new Error("The stream has gone silent"));
        const { done, value } = await next;
        if (done) controller.close();
        else controller.enqueue(value);
      } catch (cause) {
        void reader.cancel(cause).catch(() => {});
        throw new TransientNetworkError("The stream has broken off", { cause });
      }
    },
    cancel: (reason) => reader.cancel(reason),
  });
}
