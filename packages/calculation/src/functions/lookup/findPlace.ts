import { compareValues } from "../../values/compareValues.ts";
import { sliceGrid } from "../../values/grids.ts";
import { Reference } from "../../values/Reference.ts";
import type { Scalar, ValueGrid } from "../../values/Value.ts";
import { ValueIndex } from "../../values/ValueIndex.ts";
import { hasWildcards, wildcardRegExp } from "../../values/wildcards.ts";

/** Whether a lookup searches a column or a row. */
export type VectorOrientation = "column" | "row";

const firstColumn = (grid: ValueGrid) => sliceGrid(grid, 0, 0, grid.rows, 1);
const firstRow = (grid: ValueGrid) => sliceGrid(grid, 0, 0, 1, grid.columns);
const indexOfColumn = (cells: Reference) => new ValueIndex(firstColumn(cells));
const indexOfRow = (cells: Reference) => new ValueIndex(firstRow(cells));

export function firstLineOfGrid(grid: ValueGrid, line: VectorOrientation): ValueGrid {
  return line === "column" ? firstColumn(grid) : firstRow(grid);
}

/** Returns whether a grid is a single column or row, or `undefined`. */
export function orientationOf(vector: ValueGrid): VectorOrientation | undefined {
  return vector.columns === 1 ? "column" : vector.rows === 1 ? "row" : undefined;
}

/** Returns an index of the first column or row of a grid. All formulas share the index of a range. */
export function valueIndexOf(grid: ValueGrid, line: VectorOrientation): ValueIndex {
  if (!(grid instanceof Reference)) return new ValueIndex(firstLineOfGrid(grid, line));
  const isLine = line === "column" ? grid.columns === 1 : grid.rows === 1;
  return grid.reader.derived(grid, isLine ? ValueIndex.ofCells : line === "column" ? indexOfColumn : indexOfRow);
}

/** Returns the position of a value in the first column or row of a grid, or -1. A string may be a pattern. */
export function findExact(grid: ValueGrid, line: VectorOrientation, value: Scalar): number {
  if (typeof value !== "string" || !hasWildcards(value)) return valueIndexOf(grid, line).first(value);
  const pattern = wildcardRegExp(value);
  return findFirst(firstLineOfGrid(grid, line), (item) => typeof item === "string" && pattern.test(item));
}

/** Returns the position of the first matching item in a row or column, or -1. Skips the empty cells of a range. */
function findFirst(vector: ValueGrid, test: (item: Scalar) => boolean): number {
  let place = -1;
  vector.walk((item, row, column) => {
    if (!test(item)) return false;
    place = row + column;
    return true;
  });
  return place;
}

export function vectorItemAt(vector: ValueGrid, place: number): Scalar {
  return vector.columns === 1 ? vector.at(place, 0) : vector.at(0, place);
}

/**
 * Returns the position of the last item that isn't greater than the value in a sorted row or column, or -1. In
 * descending order, returns the last item that isn't smaller. Items of other types are ignored.
 *
 * Uses binary search and stops at the first equal item. With unsorted data, this gives the same results as other
 * programs.
 */
export function searchSortedVector(vector: ValueGrid, value: Scalar, isDescending = false): number {
  const last = Math.max(vector.rows, vector.columns) - 1;
  let found = -1;
  let low = 0;
  let high = last;
  while (low <= high) {
    const middle = (low + high) >> 1;
    const place = nextOfType(vector, middle, high, value);
    const order = place < 0 ? 1 : compareValues(vectorItemAt(vector, place), value) * (isDescending ? -1 : 1);
    if (order === 0) return lastEqual(vector, place, last, value);
    if (order < 0) {
      found = place;
      low = place + 1;
    } else {
      high = middle - 1;
    }
  }
  return found;
}

function nextOfType(vector: ValueGrid, from: number, to: number, value: Scalar): number {
  const hasType = (item: Scalar) => item !== null && typeof item === typeof value;
  if (hasType(vectorItemAt(vector, from))) return from;
  const count = to - from + 1;
  const rest = vector.columns === 1 ? sliceGrid(vector, from, 0, count, 1) : sliceGrid(vector, 0, from, 1, count);
  const distance = findFirst(rest, hasType);
  return distance < 0 ? -1 : from + distance;
}

/** Returns the last of consecutive equal items. The steps grow exponentially, because there may be many. */
function lastEqual(vector: ValueGrid, from: number, to: number, value: Scalar): number {
  let place = from;
  for (let step = 1; step > 0; ) {
    const isEqual = place + step <= to && compareValues(vectorItemAt(vector, place + step), value) === 0;
    if (isEqual) place += step;
    step = isEqual ? step * 2 : step >> 1;
  }
  return place;
}
