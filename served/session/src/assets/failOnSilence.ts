import { TransientNetworkError } from "@zorvy/session-client";
import { withTimeout } from "@zorvy/utils";

const SILENCE_LIMIT_MS = 30_000;

/**
 * Fails a server's stream if no data arrives for `SILENCE_LIMIT_MS`, because a broken connection isn't always reported.
 * All failures are network errors, like those of requests.
 */
export function failOnSilence(stream: ReadableStream<Uint8Array>): ReadableStream<Uint8Array> {
  const reader = stream.getReader();
  return new ReadableStream({
    async pull(controller) {
      try {
        const next = withTimeout(reader.read(), SILENCE_LIMIT_MS, () => new Error("The stream has gone silent"));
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
