import { ComparisonDirection, type SearchController, SteppingEngine } from "@zorvy/document-editor/diagnostics";

/**
 * The Boyer-Moore algorithm: it compares from the end, and skips as many characters as the bad-character or the
 * good-suffix rule allows.
 */
export class BoyerMooreEngine extends SteppingEngine {
  #lastPlaces = new Map<string | undefined, number>();
  /** For each index in the pattern, how far the pattern moves after a mismatch there, by the good-suffix rule. */
  #goodSuffixes: number[] = [];

  constructor() {
    super(ComparisonDirection.RightToLeft);
  }

  protected preprocess(): void {
    const { pattern } = this;
    this.#lastPlaces = new Map(pattern.split("").map((character, at) => [character, at]));
    this.#goodSuffixes = goodSuffixesOf(pattern);
    this.controller!.rightWindow = 0;
  }

  protected step(text: SearchController<unknown>): number {
    const { pattern } = this;
    let at = pattern.length - 1;
    while (at >= 0 && text.charAt(at) === pattern[at]) at--;
    if (at >= 0) return Math.max(this.#goodSuffixes[at]!, at - (this.#lastPlaces.get(text.charAt(at)) ?? -1));
    text.found();
    return pattern.length;
  }
}

function goodSuffixesOf(pattern: string): number[] {
  const { length } = pattern;
  const shifts: number[] = Array(length + 1).fill(0);
  /** For each index, the start of the widest border of the suffix that begins there. */
  const borders: number[] = Array(length + 1).fill(length + 1);
  for (let at = length, border = length + 1; at > 0; borders[--at] = --border) {
    while (border <= length && pattern[at - 1] !== pattern[border - 1]) {
      shifts[border] ||= border - at;
      border = borders[border]!;
    }
  }
  for (let at = 0, border = borders[0]!; at <= length; at++) {
    shifts[at] ||= border;
    if (at === border) border = borders[border]!;
  }
  return shifts.slice(1);
}
