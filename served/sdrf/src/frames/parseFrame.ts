/** The length from which a text is cut out of its line. */
const LONG = 2 ** 15;

/**
 * Parses the JSON of a frame. Pictures and other long texts are cut out of the line, as parsing them letter by letter
 * would stop a page for too long and hold them twice.
 */
export function parseFrame(line: string): unknown[] {
  const pieces = cutLongTexts(line);
  if (pieces.length === 1) return JSON.parse(line);
  try {
    return pieces.flatMap((piece, index) => (index % 2 ? [piece] : parseAround(piece, index, pieces.length - 1)));
  } catch {
    // A text within a list or a record is no token of its own.
    return JSON.parse(line);
  }
}

/** Returns by turns what stands around the long texts, and these. */
function cutLongTexts(line: string): string[] {
  const pieces: string[] = [];
  let from = 0;
  for (let at = LONG; at < line.length; at += LONG) {
    const [start, end] = [line.lastIndexOf('"', at), line.indexOf('"', at)];
    if (start < from || end - start <= LONG) continue;
    const text = line.slice(start + 1, end);
    if (text.includes("\\")) return [line];
    pieces.push(line.slice(from, start), text);
    from = end + 1;
    at = end;
  }
  return [...pieces, line.slice(from)];
}

/** Parses the tokens between two texts. What these are part of can't be whole without them, and fails. */
function parseAround(piece: string, index: number, last: number): unknown[] {
  const tokens: unknown[] = JSON.parse(`${index ? "[null" : ""}${piece}${index < last ? "null]" : ""}`);
  return tokens.slice(index ? 1 : 0, index < last ? -1 : undefined);
}
