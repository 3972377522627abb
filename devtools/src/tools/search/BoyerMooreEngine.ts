import { ComparisonDirection, type SearchController, SteppingEngine } from "@zorvy/document-editor/diagnostics";

/** Boyer-Moore: it compares from the end, and passes over as much as both the character and the matching end allow. */
export class BoyerMooreEngine extends SteppingEngine {
  #lastPlaces = new Map<string | undefined, number>();
  /**
   * How far the pattern moves on after a mismatch at each of its characters, for what is behind them to match again.
   */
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
  /** Where the widest border of what begins at each place begins. */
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
