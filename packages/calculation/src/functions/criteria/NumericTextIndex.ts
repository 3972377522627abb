/*
 * Finds the cells whose text reads as a given number without converting the whole range for each
 * search. The first call of `placesOf` walks the range once and keeps a map from numbers to
 * positions, which later calls reuse. The options of that first call therefore decide how texts
 * are read, so an instance suits one set of options.
 */
import { type TextOptions, toNumber } from "../../values/convert.ts";
import type { Reference } from "../../values/Reference.ts";

const NOTHING: readonly number[] = [];
/**
 * Rounds to 15 significant digits, so that 0.1 + 0.2 and 0.3 share a key. Storing and searching
 * must both use it.
 */
const keyOf = (number: number) => Number(number.toPrecision(15));

/** An index of the text cells in a range that can be read as numbers. */
export class NumericTextIndex {
  readonly #cells: Reference;
  #placesByNumber: Map<number, number[]> | undefined;

  constructor(cells: Reference) {
    this.#cells = cells;
  }

  static readonly ofCells = (cells: Reference): NumericTextIndex => new NumericTextIndex(cells);

  /** Returns the positions of a number, counted row by row. */
  placesOf(number: number, options: TextOptions): readonly number[] {
    this.#placesByNumber ??= this.#collect(options);
    return this.#placesByNumber.get(keyOf(number)) ?? NOTHING;
  }

  #collect(options: TextOptions): Map<number, number[]> {
    const placesByNumber = new Map<number, number[]>();
    this.#cells.walk((value, row, column) => {
      if (typeof value !== "string" || value === "") return;
      const number = toNumber(value, options);
      if (typeof number !== "number") return;
      const places = placesByNumber.get(keyOf(number));
      // In a range of 3 columns, row 2 and column 1 give 2 * 3 + 1 = 7.
      const place = row * this.#cells.columns + column;
      if (places) places.push(place);
      else placesByNumber.set(keyOf(number), [place]);
    });
    return placesByNumber;
  }
}
