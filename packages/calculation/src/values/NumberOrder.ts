import type { Reference } from "./Reference.ts";
import type { Grid } from "./Value.ts";

/** So many searches go through the cells, which is quicker than to sort them. */
const SEARCHES_WITHOUT_ORDER = 4;

/**
 * The numbers of a range or an array in ascending order, to find those of an interval or beside another one quickly.
 */
export class NumberOrder {
  readonly #grid: Grid;
  #searches = 0;
  #numbers: Float64Array | undefined;
  #places: number[] = [];

  constructor(grid: Grid) {
    this.#grid = grid;
  }

  /** For `CellReader.derived`, so that all formulas share the order of a range. */
  static readonly ofCells = (cells: Reference): NumberOrder => new NumberOrder(cells);

  /**
   * The places, counted row by row, of the numbers that are neither too small nor too great. Nothing if the cells had
   * better be gone through.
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

  /** The greatest smaller number (-1), or the smallest greater one (1). */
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

  /** How many numbers from the smallest on are such. */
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
