import { VError, withTimeout } from "@zorvy/utils";

const SILENCE_LIMIT_MS = 30_000;

/** Ends a stream with an error when nothing comes for a while: a broken connection doesn't always say so. */
export function failOnSilence(stream: ReadableStream<Uint8Array>): ReadableStream<Uint8Array> {
  const reader = stream.getReader();
  const stop = (reason: unknown) => void reader.cancel(reason).catch(() => {});
  return new ReadableStream({
    async pull(controller) {
      const { done, value } = await withTimeout(reader.read(), SILENCE_LIMIT_MS, () => {
        const error = new VError("The stream has gone silent");
        stop(error);
        return error;
      });
      if (done) controller.close();
      else controller.enqueue(value);
    },
    cancel: stop,
  });
}
