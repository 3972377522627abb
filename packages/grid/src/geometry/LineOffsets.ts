import type { Span } from "@zorvy/ranges";
import { countLeading } from "@zorvy/utils";

/** Lines of one size that follow each other, up to before the next run. */
export interface SizeRun {
  readonly first: number;
  /** In pixels at zoom 1; 0 for hidden ones. */
  readonly size: number;
}

/** Where the columns or the rows of a sheet begin. Lines of one size cost nothing, however many they are. */
export class LineOffsets {
  readonly #firsts: Int32Array;
  readonly #sizes: Float64Array;
  /** Where each run begins. */
  readonly #starts: Float64Array;
  /** The run that was asked for last: the next question is most likely for the same. */
  #hint = 0;

  /** The runs are in order, and the first one begins with line 0. Its offset is `start`, behind the headers. */
  constructor(
    runs: readonly SizeRun[],
    readonly count: number,
    start = 0,
  ) {
    this.#firsts = Int32Array.from(runs, ({ first }) => first);
    this.#sizes = Float64Array.from(runs, ({ size }) => size);
    this.#starts = new Float64Array(runs.length);
    let at = start;
    for (const [index, { first, size }] of runs.entries()) {
      this.#starts[index] = at;
      at += ((runs[index + 1]?.first ?? count) - first) * size;
    }
  }

  /** The left edge of a column, or the top of a row. The one behind the last line has the end of the sheet. */
  at(line: number): number {
    const run = this.#runOf(line);
    return this.#starts[run]! + (line - this.#firsts[run]!) * this.#sizes[run]!;
  }

  sizeOf(line: number): number {
    return this.#sizes[this.#runOf(line)]!;
  }

  isHidden(line: number): boolean {
    return this.sizeOf(line) === 0;
  }

  /**
   * The hidden lines that follow each other, of those from `first` to `last`. A run may begin before and end behind
   * them.
   */
  hiddenRuns(first: number, last: number): Span[] {
    const runs: Span[] = [];
    for (let run = this.#runOf(first); this.#firsts[run]! <= last; run++) {
      if (!this.#sizes[run]) runs.push([this.#firsts[run]!, (this.#firsts[run + 1] ?? this.count) - 1]);
    }
    return runs;
  }

  /** The line at a place, and of several there the one that isn't hidden. -1 before the first line. */
  indexAt(place: number): number {
    let run = countLeading(this.#starts, (start) => start <= place) - 1;
    if (run < 0) return -1;
    // Only the last lines can be hidden with nothing behind them at the same place.
    if (run > 0 && !this.#sizes[run]) run--;
    const size = this.#sizes[run]!;
    const last = (this.#firsts[run + 1] ?? this.count) - 1;
    return size ? Math.min(this.#firsts[run]! + Math.floor((place - this.#starts[run]!) / size), last) : last;
  }

  #runOf(line: number): number {
    const firsts = this.#firsts;
    const hint = this.#hint;
    if (firsts[hint]! <= line && !(firsts[hint + 1]! <= line)) return hint;
    return (this.#hint = countLeading(firsts, (first) => first <= line) - 1);
  }
}
