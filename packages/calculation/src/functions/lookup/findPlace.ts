import { compareValues } from "../../values/compareValues.ts";
import { partOf } from "../../values/grids.ts";
import { Reference } from "../../values/Reference.ts";
import type { Grid, Scalar } from "../../values/Value.ts";
import { ValueIndex } from "../../values/ValueIndex.ts";
import { hasWildcards, wildcardPattern } from "../../values/wildcards.ts";

/** The line of a grid in which a lookup searches. */
export type Line = "column" | "row";

const firstColumn = (grid: Grid) => partOf(grid, 0, 0, grid.rows, 1);
const firstRow = (grid: Grid) => partOf(grid, 0, 0, 1, grid.columns);
const indexOfColumn = (cells: Reference) => new ValueIndex(firstColumn(cells));
const indexOfRow = (cells: Reference) => new ValueIndex(firstRow(cells));

export function firstLine(grid: Grid, line: Line): Grid {
  return line === "column" ? firstColumn(grid) : firstRow(grid);
}

/** Which line a grid is, if it's only one. */
export function lineOf(vector: Grid): Line | undefined {
  return vector.columns === 1 ? "column" : vector.rows === 1 ? "row" : undefined;
}

/** The index of the first column or row of a grid. All formulas share that of a range. */
export function indexOf(grid: Grid, line: Line): ValueIndex {
  if (!(grid instanceof Reference)) return new ValueIndex(firstLine(grid, line));
  const isLine = line === "column" ? grid.columns === 1 : grid.rows === 1;
  return grid.reader.derived(grid, isLine ? ValueIndex.ofCells : line === "column" ? indexOfColumn : indexOfRow);
}

/** The place of a value in the first column or row of a grid, or -1. A text may be a pattern. */
export function findExact(grid: Grid, line: Line, value: Scalar): number {
  if (typeof value !== "string" || !hasWildcards(value)) return indexOf(grid, line).first(value);
  const pattern = wildcardPattern(value);
  return findFirst(firstLine(grid, line), (item) => typeof item === "string" && pattern.test(item));
}

/** The place of the first item of a row or column that passes a test. It passes over the empty cells of a range. */
function findFirst(vector: Grid, test: (item: Scalar) => boolean): number {
  let place = -1;
  vector.walk((item, row, column) => {
    if (!test(item)) return false;
    place = row + column;
    return true;
  });
  return place;
}

export function itemAt(vector: Grid, place: number): Scalar {
  return vector.columns === 1 ? vector.at(place, 0) : vector.at(0, place);
}

/**
 * The place of the last item up to a value in a sorted row or column, or -1. In a descending one it's the last that
 * isn't smaller. Only items of the value's own type count. It goes by halves and stops at an equal item, as unsorted
 * lists show.
 */
export function findSorted(vector: Grid, value: Scalar, isDescending = false): number {
  const last = Math.max(vector.rows, vector.columns) - 1;
  let found = -1;
  let low = 0;
  let high = last;
  while (low <= high) {
    const middle = (low + high) >> 1;
    const place = nextOfType(vector, middle, high, value);
    const order = place < 0 ? 1 : compareValues(itemAt(vector, place), value) * (isDescending ? -1 : 1);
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

function nextOfType(vector: Grid, from: number, to: number, value: Scalar): number {
  const hasType = (item: Scalar) => item !== null && typeof item === typeof value;
  if (hasType(itemAt(vector, from))) return from;
  const count = to - from + 1;
  const rest = vector.columns === 1 ? partOf(vector, from, 0, count, 1) : partOf(vector, 0, from, 1, count);
  const distance = findFirst(rest, hasType);
  return distance < 0 ? -1 : from + distance;
}

/** The end of a run of equal items. The steps grow, as the run can be long. */
function lastEqual(vector: Grid, from: number, to: number, value: Scalar): number {
  let place = from;
  for (let step = 1; step > 0; ) {
    const isEqual = place + step <= to && compareValues(itemAt(vector, place + step), value) === 0;
    if (isEqual) place += step;
    step = isEqual ? step * 2 : step >> 1;
  }
  return place;
}
