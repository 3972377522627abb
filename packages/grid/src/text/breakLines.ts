/** A line of a wrapped text. `endIndex` is exclusive. */
export interface BrokenLine {
  readonly startIndex: number;
  readonly endIndex: number;
  readonly width: number;
}

/** Returns the width of a part of the whole text. */
export type MeasureRange = (start: number, end: number) => number;

/**
 * Wraps text to a width: after a space if possible, or else anywhere. Keeps leading spaces. `startIndex` is the
 * position of `text` in the whole text, which `measure` refers to.
 */
export function wrapTextByCharacters(
  text: string,
  maxWidth: number,
  measure: MeasureRange,
  startIndex = 0,
): BrokenLine[] {
  const lines: BrokenLine[] = [];
  const { length } = text.trimEnd();
  if (!length) return text ? [{ startIndex, endIndex: startIndex, width: 0 }] : [];
  const widthOf = (start: number, end: number) => measure(start + startIndex, end + startIndex);
  const average = widthOf(0, length) / length;
  for (let start = 0; start < length; ) {
    let end = fittingEnd(start, length, maxWidth, average, widthOf);
    // A space at the end of a line takes no width.
    if (end < length && text[end] !== " ") {
      const space = text.lastIndexOf(" ", end - 1);
      if (space >= start) end = space + 1;
    }
    const line = text.slice(start, end);
    const from = lines.length ? end - line.trimStart().length : start;
    const to = Math.max(start + line.trimEnd().length, from);
    if (to > from || !lines.length)
      lines.push({ startIndex: from + startIndex, endIndex: to + startIndex, width: widthOf(from, to) });
    start = end;
  }
  return lines;
}

/** Begins with an estimate, because measuring long text is slow. At least one character always fits. */
function fittingEnd(start: number, length: number, maxWidth: number, average: number, widthOf: MeasureRange): number {
  let end = Math.min(start + Math.max(Math.floor(maxWidth / (average || 1)), 1), length);
  while (end < length && widthOf(start, end + 1) <= maxWidth) end++;
  while (end > start + 1 && widthOf(start, end) > maxWidth) end--;
  return end;
}

/** Wraps text between words. A word that is too wide has its own line. */
export function wrapTextByWords(text: string, maxWidth: number, measure: MeasureRange, startIndex = 0): BrokenLine[] {
  const lines: BrokenLine[] = [];
  for (const { 0: word, index } of text.matchAll(/\S+/g)) {
    const [start, end] = [index + startIndex, index + word.length + startIndex];
    const before = lines.at(-1);
    const width = before && measure(before.startIndex, end);
    if (before && width! <= maxWidth) lines[lines.length - 1] = { ...before, endIndex: end, width: width! };
    else lines.push({ startIndex: start, endIndex: end, width: measure(start, end) });
  }
  return lines;
}
