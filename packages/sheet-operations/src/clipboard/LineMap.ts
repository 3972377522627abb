import { lengthOf } from "@zorvy/ranges";
import { countLeading } from "@zorvy/utils";
import type { Run } from "../lines/runs.ts";

/** Rows or columns with gaps between them, counted as if there were none. */
export class Lines {
  readonly count: number = 0;
  /** How many lines come before each run. */
  readonly #offsets: number[] = [];

  constructor(readonly runs: readonly Run[]) {
    for (const run of runs) {
      this.#offsets.push(this.count);
      this.count += lengthOf(run);
    }
  }

  /** From the first to the last, with the gaps. */
  get span(): Run {
    return [this.runs[0]![0], this.runs.at(-1)![1]];
  }

  countBefore(line: number): number {
    const at = countLeading(this.runs, (run) => run[0] < line) - 1;
    return at < 0 ? 0 : this.#offsets[at]! + Math.min(line, this.runs[at]![1] + 1) - this.runs[at]![0];
  }

  has(run: Run): boolean {
    return this.countBefore(run[1] + 1) - this.countBefore(run[0]) === lengthOf(run);
  }

  at(index: number): number {
    const at = this.#runOf(index);
    return this.runs[at]![0] + index - this.#offsets[at]!;
  }

  /** The lines with the indexes from `from` up to before `to`, as far as there are any. */
  slice(from: number, to: number): Run[] {
    const [first, last] = [Math.max(from, 0), Math.min(to, this.count) - 1];
    if (first > last) return [];
    const [top, bottom] = [this.at(first), this.at(last)];
    const runs = this.runs.slice(this.#runOf(first), this.#runOf(last) + 1);
    return runs.map((run) => [Math.max(run[0], top), Math.min(run[1], bottom)]);
  }

  #runOf(index: number): number {
    return countLeading(this.#offsets, (offset) => offset <= index) - 1;
  }
}

/** Where the rows or the columns of a source land: one after the other, again and again until the target is full. */
export class LineMap {
  /** The index in the target at which the first copy begins. It is negative where that copy lacks its beginning. */
  readonly #origin: number;

  /** With `isBackwards` the last copy is whole, and not the first. */
  constructor(
    readonly source: Lines,
    readonly target: Lines,
    isBackwards = false,
  ) {
    this.#origin = isBackwards ? target.count - this.repeats * source.count : 0;
  }

  get repeats(): number {
    return Math.ceil(this.target.count / this.source.count);
  }

  sourceOf(line: number): number {
    return this.source.at((this.target.countBefore(line) - this.#origin) % this.source.count);
  }

  /** Where a line of the source lands. */
  targetsOf(line: number): number[] {
    const { source, target } = this;
    const lines: number[] = [];
    for (let at = this.#origin + source.countBefore(line); at < target.count; at += source.count) {
      if (at >= 0) lines.push(target.at(at));
    }
    return lines;
  }

  /** For each copy that has any of some lines: where they land. */
  copiesOf([first, last]: Run): Run[][] {
    const { source, target } = this;
    const [from, to] = [source.countBefore(first), source.countBefore(last + 1)];
    const starts = Array.from({ length: this.repeats }, (_, repeat) => this.#origin + repeat * source.count);
    return starts.map((start) => target.slice(start + from, start + to)).filter((runs) => runs.length > 0);
  }

  /** Where some lines land in all copies together. */
  coverOf(lines: Run): readonly Run[] {
    const [first, last] = this.source.span;
    return lines[0] <= first && lines[1] >= last ? this.target.runs : this.copiesOf(lines).flat();
  }
}
