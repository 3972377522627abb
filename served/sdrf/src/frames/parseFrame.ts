/** The minimum length of a string that is cut out before parsing. */
const MIN_CUT_LENGTH = 2 ** 15;

/**
 * Parses the JSON of a frame. Pictures and other long strings are cut out before, because parsing them would block the
 * web page and hold them in memory twice.
 */
export function parseFrame(line: string): unknown[] {
  const pieces = cutLongTexts(line);
  if (pieces.length === 1) return JSON.parse(line);
  try {
    return pieces.flatMap((piece, index) => (index % 2 ? [piece] : parseAround(piece, index, pieces.length - 1)));
  } catch {
    // Fails if a long string is part of an array or object, rather than a token of the frame.
    return JSON.parse(line);
  }
}

/** Returns the pieces of the line between long strings (even indexes) and these strings (odd indexes). */
function cutLongTexts(line: string): string[] {
  const pieces: string[] = [];
  let from = 0;
  for (let at = MIN_CUT_LENGTH; at < line.length; at += MIN_CUT_LENGTH) {
    const [start, end] = [line.lastIndexOf('"', at), line.indexOf('"', at)];
    if (start < from || end - start <= MIN_CUT_LENGTH) continue;
    const text = line.slice(start + 1, end);
    if (text.includes("\\")) return [line];
    pieces.push(line.slice(from, start), text);
    from = end + 1;
    at = end;
  }
  return [...pieces, line.slice(from)];
}

/** Parses the tokens between two long strings. Throws if the strings are inside an array or object. */
function parseAround(piece: string, index: number, last: number): unknown[] {
  const tokens: unknown[] = JSON.parse(`${index ? "[null" : ""}${piece}${index < last ? "null]" : ""}`);
  return tokens.slice(index ? 1 : 0, index < last ? -1 : undefined);
}
