const CHUNK_LENGTH = 65_536;

/**
 * Returns a value as compressed JSON. Writes arrays item by item, so that a large one neither blocks the web page nor
 * is held in memory as a single string. Writes `undefined` as `null`.
 */
export function gzipJsonBody(value: unknown): Promise<Blob> {
  const texts = Array.isArray(value) ? listTexts(value) : [toJson(value)].values();
  const encoder = new TextEncoder();
  const source = new ReadableStream<Uint8Array<ArrayBuffer>>({
    pull(controller) {
      let chunk = "";
      while (chunk.length < CHUNK_LENGTH) {
        const next = texts.next();
        if (next.done) {
          if (chunk) controller.enqueue(encoder.encode(chunk));
          return controller.close();
        }
        chunk += next.value;
      }
      controller.enqueue(encoder.encode(chunk));
    },
  });
  return new Response(source.pipeThrough(new CompressionStream("gzip"))).blob();
}

function* listTexts(list: readonly unknown[]): Generator<string, undefined> {
  yield "[";
  for (const [index, item] of list.entries()) yield (index ? "," : "") + toJson(item);
  yield "]";
}

function toJson(value: unknown): string {
  return JSON.stringify(value, (_, item) => item ?? null);
}
