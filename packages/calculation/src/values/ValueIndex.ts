import { foldCase, isSameText } from "@zorvy/i18n";
import { Reference } from "./Reference.ts";
import { cachedForBlock, splitIntoBlocks } from "./splitIntoBlocks.ts";
import type { Scalar, ValueGrid } from "./Value.ts";

/**
 * The first searches read the cells directly. If every formula used another range, indexes for all of them would take
 * too much memory.
 */
const SEARCHES_WITHOUT_INDEX = 4;
const NOTHING: readonly number[] = [];

/**
 * Finds the positions of a value in a range or an array, for lookups and criteria. Positions are counted from 0, row by
 * row. Numbers are equal if they agree in 15 digits, letter case is ignored, and empty cells can't be found.
 */
export class ValueIndex {
  readonly #grid: ValueGrid;
  #searches = 0;
  #placesByKey: Map<Scalar, number | number[]> | undefined;

  constructor(grid: ValueGrid) {
    this.#grid = grid;
  }

  /** The factory for `CellReader.derived`, so that all formulas share the index of a range. */
  static readonly ofCells = (cells: Reference): ValueIndex => new ValueIndex(cells);

  /** Returns the first position of a value, or -1. */
  first(value: Scalar): number {
    return this.#find(value, true)[0] ?? -1;
  }

  /** Returns all positions of a value in ascending order. */
  all(value: Scalar): readonly number[] {
    return this.#find(value, false);
  }

  #find(value: Scalar, isOneEnough: boolean): readonly number[] {
    const key = equalityKeyOf(value);
    if (!this.#placesByKey && ++this.#searches <= SEARCHES_WITHOUT_INDEX) {
      const blocks = this.#grid instanceof Reference ? splitIntoBlocks(this.#grid) : undefined;
      if (blocks) return this.#findInBlocks(blocks, value, isOneEnough);
      const found: number[] = [];
      this.#grid.walk((item, row, column) => {
        const isSame =
          typeof item === "string" ? typeof value === "string" && isSameText(item, value) : equalityKeyOf(item) === key;
        if (!isSame) return false;
        found.push(row * this.#grid.columns + column);
        return isOneEnough;
      });
      return found;
    }
    this.#placesByKey ??= this.#collect();
    const found = this.#placesByKey.get(key) ?? NOTHING;
    return typeof found === "number" ? [found] : found;
  }

  #findInBlocks(blocks: readonly Reference[], value: Scalar, isOneEnough: boolean): readonly number[] {
    const found: number[] = [];
    const [{ range: start }] = blocks as [Reference];
    for (const block of blocks) {
      const before = block.range[0] - start[0];
      for (const place of cachedForBlock(block, ValueIndex.ofCells).#find(value, isOneEnough))
        found.push(before + place);
      if (isOneEnough && found.length > 0) break;
    }
    return found;
  }

  #collect(): Map<Scalar, number | number[]> {
    const placesByKey = new Map<Scalar, number | number[]>();
    this.#grid.walk((value, row, column) => {
      const place = row * this.#grid.columns + column;
      const key = equalityKeyOf(value);
      const places = placesByKey.get(key);
      if (places === undefined) placesByKey.set(key, place);
      else if (typeof places === "number") placesByKey.set(key, [places, place]);
      else places.push(place);
    });
    return placesByKey;
  }
}

/** Returns a key that is the same for equal values. */
export function equalityKeyOf(value: Scalar): Scalar {
  if (typeof value === "string") return foldCase(value);
  if (typeof value !== "number" || (Number.isInteger(value) && Math.abs(value) < 1e15)) return value;
  return Number(value.toPrecision(15));
}
