/** The characters of a font, as ranges of code points in their order, ends included. */
export interface FontCoverage {
  readonly ranges: readonly (readonly [first: number, last: number])[];
  /** A letter written with its accent apart counts as the letter that has it. */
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

/** The text that draws a grapheme with the font, if the font has it as one character. */
export function matchCoverage({ ranges, normalizeSingles }: FontCoverage, grapheme: string): string | undefined {
  const text = normalizeSingles ? grapheme.normalize("NFC") : grapheme;
  const code = singleCodePoint(text);
  return code !== undefined && coversCodePoint(ranges, code) ? text : undefined;
}

/** The code point of a text that is just one. */
export function singleCodePoint(text: string): number | undefined {
  const code = text.codePointAt(0);
  return code !== undefined && text.length === (code > 0xffff ? 2 : 1) ? code : undefined;
}
