import { ComparisonDirection, type SearchController, SteppingEngine } from "@zorvy/document-editor/diagnostics";

/**
 * Two-Way: it compares the pattern's right part forwards and then its left part backwards, and needs no tables. As
 * matches don't overlap, it needs no memory of what it has compared either to look at each character only a few times.
 */
export class TwoWayEngine extends SteppingEngine {
  /** Where the right part begins. */
  #middle = 0;
  /** How far the pattern moves on when only its right part matches. */
  #period = 1;

  constructor() {
    super(ComparisonDirection.LeftToRight);
  }

  protected preprocess(): void {
    const { pattern } = this;
    const [up, down] = [greatestSuffix(pattern, 1), greatestSuffix(pattern, -1)];
    const { start, period } = up.start > down.start ? up : down;
    const isPeriodic = pattern.startsWith(pattern.slice(0, start), period);
    this.#middle = start;
    this.#period = isPeriodic ? period : Math.max(start, pattern.length - start) + 1;
    this.controller!.rightWindow = 0;
  }

  protected step(text: SearchController<unknown>): number {
    const { pattern } = this;
    const { length } = pattern;
    let at = this.#middle;
    while (at < length && text.charAt(at) === pattern[at]) at++;
    if (at < length) return at - this.#middle + 1;
    at = this.#middle - 1;
    while (at >= 0 && text.charAt(at) === pattern[at]) at--;
    if (at >= 0) return this.#period;
    text.found();
    return length;
  }
}

/** The end of a pattern that comes last in the alphabet, or in the reversed one, and after how much it repeats. */
function greatestSuffix(pattern: string, order: 1 | -1): { start: number; period: number } {
  let [start, candidate, equal, period] = [0, 1, 0, 1];
  while (candidate + equal < pattern.length) {
    const difference = order * (pattern.charCodeAt(candidate + equal) - pattern.charCodeAt(start + equal));
    if (difference > 0) [start, candidate, equal, period] = [candidate, candidate + 1, 0, 1];
    else if (difference < 0) {
      candidate += equal + 1;
      equal = 0;
      period = candidate - start;
    } else if (++equal === period) {
      candidate += period;
      equal = 0;
    }
  }
  return { start, period };
}
