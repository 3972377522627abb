/*
 * Compares the pattern at the current position and returns how far to move on, using a table of
 * shifts.
 */
import { ComparisonDirection, type SearchController } from "./SearchController.ts";
import { SteppingEngine } from "./SteppingEngine.ts";

/**
 * The Quick Search algorithm: after a mismatch, the character after the pattern determines how far the pattern can be
 * shifted.
 */
export class QuickSearchEngine extends SteppingEngine {
  #badCharTable = new Map<string | undefined, number>();

  constructor() {
    super(ComparisonDirection.LeftToRight);
  }

  protected preprocess(): void {
    const characters = this.pattern.split("");
    // A repeated character keeps its last, smallest shift, so no match is skipped: "abca" gives a
    // 1, b 3 and c 2.
    this.#badCharTable = new Map(characters.map((character, at) => [character, characters.length - at]));
    this.controller!.rightWindow = 1;
  }

  protected step(text: SearchController<unknown>): number {
    const { pattern } = this;
    const { length } = pattern;
    if (length === 1) {
      if (text.charAt(0) === pattern) text.found();
      return 1;
    }
    let equal = 0;
    while (equal < length && text.charAt(equal) === pattern[equal]) equal++;
    if (equal < length) return this.#badCharTable.get(text.charAt(length)) ?? length + 1;
    text.found();
    // Continues after the match, so matches don't overlap: "aa" is found once in "aaa".
    return length;
  }
}
