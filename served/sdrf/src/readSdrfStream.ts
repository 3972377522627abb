import { AbortablePromise } from "@zorvy/utils";
import { createYielder } from "./createYielder.ts";
import { jsonLinesCodec } from "./frames/jsonLinesCodec.ts";
import { splitLines } from "./frames/splitLines.ts";
import { SdrfDecoder, type SdrfDecoderOptions } from "./SdrfDecoder.ts";
import type { ShapeRegistry } from "./values/ShapeRegistry.ts";

export interface ReadOptions extends SdrfDecoderOptions {
  registry?: ShapeRegistry;
  signal?: AbortSignal;
  /** Called after each frame. The next frame waits for the returned promise. */
  afterStep?: () => Promise<unknown> | void;
}

/** Reads the value of a stream with one frame per line. Cancels the stream if reading fails or is aborted. */
export async function readSdrfStream(bytes: ReadableStream<Uint8Array>, options: ReadOptions = {}): Promise<unknown> {
  const { registry, signal, afterStep } = options;
  const pause = createYielder();
  const lines = bytes.pipeThrough(splitLines(pause)).getReader();
  const stop = (reason: unknown) => void lines.cancel(reason).catch(() => {});
  const onAbort = () => stop(signal?.reason);
  signal?.addEventListener("abort", onAbort);
  try {
    const decoder = new SdrfDecoder(registry, options);
    for (;;) {
      signal?.throwIfAborted();
      const { done, value: line } = await lines.read();
      await pause();
      signal?.throwIfAborted();
      if (done) break;
      decoder.push(jsonLinesCodec.decode(line));
      const waiting = afterStep?.();
      if (waiting) await new AbortablePromise((resolve, reject) => void waiting.then(resolve, reject), signal);
    }
    decoder.assertComplete();
    return decoder.value;
  } catch (error) {
    stop(error);
    throw error;
  } finally {
    signal?.removeEventListener("abort", onAbort);
  }
}
