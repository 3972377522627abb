import { ComparisonDirection, type SearchController, SteppingEngine } from "@zorvy/document-editor/diagnostics";

/**
 * The Two-Way algorithm: it compares the right part of the pattern forwards and then the left part backwards, and needs
 * no tables. As matches don't overlap, it runs in linear time without remembering what it has compared.
 */
export class TwoWayEngine extends SteppingEngine {
  /** The index where the right part begins. */
  #middle = 0;
  /** How far the pattern moves after only its right part has matched. */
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

/**
 * Returns the suffix of a pattern that is greatest in alphabetical order, or in the reverse order if `order` is -1, and
 * its period.
 */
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
