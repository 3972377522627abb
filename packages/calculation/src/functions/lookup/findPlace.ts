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
export function findFirst(vector: Grid, test: (item: Scalar) => boolean): number {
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
 * The place of the last item up to a value in a sorted row or column, or -1. In a descending one it's the last that isn't
 * smaller. Only items of the value's own type count.
 */
export function findSorted(vector: Grid, value: Scalar, isDescending = false): number {
  const hasType = (item: Scalar) => item !== null && typeof item === typeof value;
  let found = -1;
  let low = 0;
  let high = Math.max(vector.rows, vector.columns) - 1;
  while (low <= high) {
    const middle = (low + high) >> 1;
    let place = middle;
    if (!hasType(itemAt(vector, middle))) {
      const rest = high - middle + 1;
      const after = vector.columns === 1 ? partOf(vector, middle, 0, rest, 1) : partOf(vector, 0, middle, 1, rest);
      const distance = findFirst(after, hasType);
      place = distance < 0 ? -1 : middle + distance;
    }
    const order = place < 0 ? 1 : compareValues(itemAt(vector, place), value);
    if (place >= 0 && (isDescending ? order >= 0 : order <= 0)) {
      found = place;
      low = place + 1;
    } else {
      high = middle - 1;
    }
  }
  return found;
}
