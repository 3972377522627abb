/** The number of bytes that are decoded at a time. */
const STEP = 2 ** 16;

/** Converts a stream of bytes to its non-empty lines. Calls and awaits `pause` after each piece. */
export function splitLines(pause: () => Promise<void> | undefined): TransformStream<Uint8Array, string> {
  const decoder = new TextDecoder("utf-8", { fatal: true });
  // The pieces of the current line, which are joined once at its end.
  let parts: string[] = [];

  const pass = (text: string, controller: TransformStreamDefaultController<string>) => {
    let start = 0;
    for (let end = text.indexOf("\n"); end >= 0; end = text.indexOf("\n", start)) {
      parts.push(text.slice(start, end));
      start = end + 1;
      flush(controller);
    }
    parts.push(text.slice(start));
  };
  const flush = (controller: TransformStreamDefaultController<string>) => {
    const line = parts.length === 1 ? parts[0] : parts.join("");
    parts = [];
    if (line) controller.enqueue(line);
  };

  return new TransformStream({
    async transform(bytes, controller) {
      for (let at = 0; at < bytes.length; at += STEP) {
        pass(decoder.decode(bytes.subarray(at, at + STEP), { stream: true }), controller);
        await pause();
      }
    },
    flush(controller) {
      pass(decoder.decode(), controller);
      flush(controller);
    },
  });
}
