import type { Span } from "@zorvy/ranges";
import { countLeading } from "@zorvy/utils";

/** Consecutive rows or columns of the same size, up to the next span. */
export interface SizeSpan {
  readonly first: number;
  /** In pixels at zoom 1; 0 if hidden. */
  readonly size: number;
}

/** The positions of the columns or the rows of a sheet, stored as spans of equal sizes. */
export class LineOffsets {
  readonly #firsts: Int32Array;
  readonly #sizes: Float64Array;
  /** The offset of each span. */
  readonly #starts: Float64Array;
  /** The last span that was looked up, because the next call usually needs the same one. */
  #hint = 0;

  /**
   * `spans` are sorted, and the first one begins at index 0. `start` is the offset of the first row or column, after
   * the headers.
   */
  constructor(
    spans: readonly SizeSpan[],
    readonly count: number,
    start = 0,
  ) {
    this.#firsts = Int32Array.from(spans, ({ first }) => first);
    this.#sizes = Float64Array.from(spans, ({ size }) => size);
    this.#starts = new Float64Array(spans.length);
    let at = start;
    for (const [index, { first, size }] of spans.entries()) {
      this.#starts[index] = at;
      at += ((spans[index + 1]?.first ?? count) - first) * size;
    }
  }

  /** Returns the left edge of a column, or the top of a row. For `count`, returns the end of the sheet. */
  at(line: number): number {
    const index = this.#spanIndexOf(line);
    return this.#starts[index]! + (line - this.#firsts[index]!) * this.#sizes[index]!;
  }

  sizeOf(line: number): number {
    return this.#sizes[this.#spanIndexOf(line)]!;
  }

  isHidden(line: number): boolean {
    return this.sizeOf(line) === 0;
  }

  /** Returns the spans of hidden rows or columns that overlap `first` to `last`. They can extend beyond this range. */
  hiddenSpans(first: number, last: number): Span[] {
    const spans: Span[] = [];
    for (let index = this.#spanIndexOf(first); this.#firsts[index]! <= last; index++) {
      if (!this.#sizes[index]) spans.push([this.#firsts[index]!, (this.#firsts[index + 1] ?? this.count) - 1]);
    }
    return spans;
  }

  /** Returns the row or column at an offset, or -1 before the first one. Hidden ones are skipped. */
  indexAt(place: number): number {
    let index = countLeading(this.#starts, (start) => start <= place) - 1;
    if (index < 0) return -1;
    // Only a hidden span at the end of the sheet has no visible span at the same offset.
    if (index > 0 && !this.#sizes[index]) index--;
    const size = this.#sizes[index]!;
    const last = (this.#firsts[index + 1] ?? this.count) - 1;
    return size ? Math.min(this.#firsts[index]! + Math.floor((place - this.#starts[index]!) / size), last) : last;
  }

  #spanIndexOf(line: number): number {
    const firsts = this.#firsts;
    const hint = this.#hint;
    if (firsts[hint]! <= line && !(firsts[hint + 1]! <= line)) return hint;
    return (this.#hint = countLeading(firsts, (first) => first <= line) - 1);
  }
}
