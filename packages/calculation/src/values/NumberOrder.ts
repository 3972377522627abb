import type { Reference } from "./Reference.ts";
import type { ValueGrid } from "./Value.ts";

/** The first searches read the cells directly, which is faster than sorting them. */
const SEARCHES_WITHOUT_ORDER = 4;

/** The sorted numbers of a range or an array, to quickly find those in an interval or the nearest one. */
export class NumberOrder {
  readonly #grid: ValueGrid;
  #searches = 0;
  #numbers: Float64Array | undefined;
  #places: number[] = [];

  constructor(grid: ValueGrid) {
    this.#grid = grid;
  }

  /** The factory for `CellReader.derived`, so that all formulas share the sorted numbers of a range. */
  static readonly ofCells = (cells: Reference): NumberOrder => new NumberOrder(cells);

  /**
   * Returns the positions, counted row by row, of the numbers in an interval. `undefined` if the caller should read the
   * cells instead.
   */
  between(isTooSmall: (number: number) => boolean, isTooGreat: (number: number) => boolean): number[] | undefined {
    if (!this.#numbers && ++this.#searches <= SEARCHES_WITHOUT_ORDER) return undefined;
    this.#numbers ??= this.#sort();
    const from = this.#countWhile(isTooSmall);
    return this.#places.slice(
      from,
      Math.max(
        from,
        this.#countWhile((number) => !isTooGreat(number)),
      ),
    );
  }

  /** Returns the greatest smaller number (-1), or the smallest greater number (1). */
  nearest(number: number, side: -1 | 1): number | undefined {
    if (!this.#numbers && ++this.#searches <= SEARCHES_WITHOUT_ORDER) {
      let nearest: number | undefined;
      this.#grid.walk((item) => {
        if (typeof item !== "number" || (item - number) * side <= 0) return;
        if (nearest === undefined || (nearest - item) * side > 0) nearest = item;
      });
      return nearest;
    }
    this.#numbers ??= this.#sort();
    return side < 0
      ? this.#numbers[this.#countWhile((other) => other < number) - 1]
      : this.#numbers[this.#countWhile((other) => other <= number)];
  }

  #sort(): Float64Array {
    const found: { number: number; place: number }[] = [];
    this.#grid.walk((value, row, column) => {
      if (typeof value === "number") found.push({ number: value, place: row * this.#grid.columns + column });
    });
    found.sort((a, b) => a.number - b.number);
    this.#places = found.map(({ place }) => place);
    return Float64Array.from(found, ({ number }) => number);
  }

  /** Returns how many numbers, from the smallest on, meet the condition. */
  #countWhile(isSuch: (number: number) => boolean): number {
    let [from, to] = [0, this.#numbers!.length];
    while (from < to) {
      const middle = (from + to) >> 1;
      if (isSuch(this.#numbers![middle]!)) from = middle + 1;
      else to = middle;
    }
    return from;
  }
}
