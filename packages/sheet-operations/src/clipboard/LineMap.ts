import { type Span, spanLength } from "@zorvy/ranges";
import { countLeading } from "@zorvy/utils";

/** Rows or columns with gaps between them, indexed without the gaps. */
export class LineList {
  readonly count: number = 0;
  /** The number of rows or columns before each span. */
  readonly #offsets: number[] = [];

  constructor(readonly spans: readonly Span[]) {
    for (const span of spans) {
      this.#offsets.push(this.count);
      this.count += spanLength(span);
    }
  }

  /** From the first to the last one, including gaps. */
  get span(): Span {
    return [this.spans[0]![0], this.spans.at(-1)![1]];
  }

  countBefore(line: number): number {
    const at = countLeading(this.spans, (span) => span[0] < line) - 1;
    return at < 0 ? 0 : this.#offsets[at]! + Math.min(line, this.spans[at]![1] + 1) - this.spans[at]![0];
  }

  has(span: Span): boolean {
    return this.countBefore(span[1] + 1) - this.countBefore(span[0]) === spanLength(span);
  }

  at(index: number): number {
    const at = this.#runOf(index);
    return this.spans[at]![0] + index - this.#offsets[at]!;
  }

  /** Returns the rows or columns with the indexes from `from` up to, but not including, `to`, as far as they exist. */
  slice(from: number, to: number): Span[] {
    const [first, last] = [Math.max(from, 0), Math.min(to, this.count) - 1];
    if (first > last) return [];
    const [top, bottom] = [this.at(first), this.at(last)];
    const spans = this.spans.slice(this.#runOf(first), this.#runOf(last) + 1);
    return spans.map((span) => [Math.max(span[0], top), Math.min(span[1], bottom)]);
  }

  #runOf(index: number): number {
    return countLeading(this.#offsets, (offset) => offset <= index) - 1;
  }
}

/** Maps the rows or the columns of a source to a target, where they are repeated until the target is full. */
export class LineMap {
  /** The index in the target where the first copy begins. Negative if the beginning of that copy is cut off. */
  readonly #origin: number;

  /** With `isBackwards`, the last copy is complete instead of the first. */
  constructor(
    readonly source: LineList,
    readonly target: LineList,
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

  /** Returns all copies of a row or column of the source. */
  targetsOf(line: number): number[] {
    const { source, target } = this;
    const lines: number[] = [];
    for (let at = this.#origin + source.countBefore(line); at < target.count; at += source.count) {
      if (at >= 0) lines.push(target.at(at));
    }
    return lines;
  }

  /** Returns the targets of some rows or columns, separately for each copy that contains any of them. */
  copiesOf([first, last]: Span): Span[][] {
    const { source, target } = this;
    const [from, to] = [source.countBefore(first), source.countBefore(last + 1)];
    const starts = Array.from({ length: this.repeats }, (_, repeat) => this.#origin + repeat * source.count);
    return starts.map((start) => target.slice(start + from, start + to)).filter((spans) => spans.length > 0);
  }

  /** Returns the targets of some rows or columns in all copies together. */
  coverOf(lines: Span): readonly Span[] {
    const [first, last] = this.source.span;
    return lines[0] <= first && lines[1] >= last ? this.target.spans : this.copiesOf(lines).flat();
  }
}
