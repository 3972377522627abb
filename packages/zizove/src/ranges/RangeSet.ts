import { logger, observable } from "@zorvy/signals";
import type { NodeRange } from "./NodeRange.ts";
import type { Range } from "./Range.ts";

/** The ranges that are selected at the same time, in the order in which they were added. */
export class RangeSet<Item extends Range | NodeRange = Range> implements Iterable<Item> {
  /** Replaced on each change, never modified. */
  @observable.ref accessor ranges: readonly Item[];

  constructor(ranges: readonly Item[] = []) {
    this.ranges = ranges;
  }

  get sortedRanges(): readonly Item[] {
    return this.ranges;
  }
  get size(): number {
    return this.ranges.length;
  }
  get first(): Item | undefined {
    return this.ranges[0];
  }
  get last(): Item | undefined {
    return this.ranges.at(-1);
  }

  add(ranges: Item | readonly Item[]): this {
    this.ranges = this.ranges.concat(ranges);
    return this;
  }
  clear(): this {
    this.ranges = [];
    return this;
  }
  updateLast(range: Item): this {
    this.ranges = [...this.ranges.slice(0, -1), range];
    return this;
  }
  dropLast(): this {
    this.ranges = this.ranges.slice(0, -1);
    return this;
  }

  /** Not implemented: overlapping ranges stay separate. */
  normalize(): void {
    logger.warn("NOT IMPLEMENTED!?!?!?", "unsupported");
  }

  rangeMap<Other extends Range | NodeRange>(
    convert: (range: Item, index: number, set: this) => Other,
  ): RangeSet<Other> {
    return new RangeSet(this.ranges.map((range, index) => convert(range, index, this)));
  }
  map<Result>(convert: (range: Item, index: number) => Result): Result[] {
    return this.ranges.map(convert);
  }
  every(test: (range: Item) => boolean): boolean {
    return this.ranges.every(test);
  }
  find(test: (range: Item) => boolean): Item | undefined {
    return this.ranges.find(test);
  }
  /** Runs from the last range to the first, so that an edit in one range doesn't move the ranges still to come. */
  forEach(callback: (range: Item, index: number, ranges: readonly Item[]) => void): void {
    const { ranges } = this;
    for (let index = ranges.length - 1; index >= 0; index--) callback(ranges[index]!, index, ranges);
  }

  [Symbol.iterator](): Iterator<Item> {
    return this.ranges[Symbol.iterator]();
  }
}
