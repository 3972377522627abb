/** A line of a text, from its first character to behind its last one. */
export interface BrokenLine {
  readonly startIndex: number;
  readonly endIndex: number;
  readonly width: number;
}

/** Tells how wide a part of the whole text is. */
export type MeasureRange = (start: number, end: number) => number;

/**
 * Breaks a text into lines that are no wider than asked: behind a space where there is one, and else anywhere. Spaces
 * at the start stay. `startIndex` is where the text begins in the whole one.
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
    // A space at the end of a line needs no room.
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

/** Begins with a guess, as each measuring of a long text costs. One character always fits. */
function fittingEnd(start: number, length: number, maxWidth: number, average: number, widthOf: MeasureRange): number {
  let end = Math.min(start + Math.max(Math.floor(maxWidth / (average || 1)), 1), length);
  while (end < length && widthOf(start, end + 1) <= maxWidth) end++;
  while (end > start + 1 && widthOf(start, end) > maxWidth) end--;
  return end;
}

/** Breaks a text between its words. A word that is too wide has a line of its own. */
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
