/** The characters of a font, as sorted, inclusive ranges of code points. */
export interface FontCoverage {
  readonly ranges: readonly (readonly [first: number, last: number])[];
  /** Whether a letter with a separate accent counts as the combined character. */
  readonly normalizeSingles?: boolean;
}

export function coversCodePoint(ranges: FontCoverage["ranges"], code: number): boolean {
  let low = 0;
  let high = ranges.length - 1;
  while (low <= high) {
    const middle = (low + high) >> 1;
    const [first, last] = ranges[middle]!;
    if (code < first) high = middle - 1;
    else if (code > last) low = middle + 1;
    else return true;
  }
  return false;
}

/** Returns the text that draws a grapheme, if the font contains it as a single character. */
export function matchCoverage({ ranges, normalizeSingles }: FontCoverage, grapheme: string): string | undefined {
  const text = normalizeSingles ? grapheme.normalize("NFC") : grapheme;
  const code = singleCodePoint(text);
  return code !== undefined && coversCodePoint(ranges, code) ? text : undefined;
}

/** Returns the code point of a string that consists of a single one. */
export function singleCodePoint(text: string): number | undefined {
  const code = text.codePointAt(0);
  return code !== undefined && text.length === (code > 0xffff ? 2 : 1) ? code : undefined;
}
