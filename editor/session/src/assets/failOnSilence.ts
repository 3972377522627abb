import { VError, withTimeout } from "@zorvy/utils";

const SILENCE_LIMIT_MS = 30_000;

/** Ends a stream with an error when nothing comes for a while: a broken connection doesn't always say so. */
export function failOnSilence(stream: ReadableStream<Uint8Array>): ReadableStream<Uint8Array> {
  const reader = stream.getReader();
  return new ReadableStream({
    async pull(controller) {
      try {
        const next = withTimeout(reader.read(), SILENCE_LIMIT_MS, () => new VError("The stream has gone silent"));
        const { done, value } = await next;
        if (done) controller.close();
        else controller.enqueue(value);
      } catch (error) {
        void reader.cancel(error).catch(() => {});
        throw error;
      }
    },
    cancel: (reason) => reader.cancel(reason),
  });
}
