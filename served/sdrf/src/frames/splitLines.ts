/** The bytes that are turned into text at a time. */
const STEP = 2 ** 16;

/** Turns bytes, cut anywhere, into the lines of their text that aren't empty. After each piece it waits for `pause`. */
export function splitLines(pause: () => Promise<void> | undefined): TransformStream<Uint8Array, string> {
  const decoder = new TextDecoder("utf-8", { fatal: true });
  // What has come of a long line is joined only once, at its end.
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
