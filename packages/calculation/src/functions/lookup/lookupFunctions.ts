/*
 * Finds a value in one row or column and returns its position or a related cell. Each function
 * turns its argument into a grid, chooses the line to search, and gets a zero-based place from a
 * binary or an exact search. A negative place means that nothing was found and must be handled
 * before it's used to read a cell.
 */
import { NA_ERROR, REF_ERROR, VALUE_ERROR } from "../../values/FormulaError.ts";
import { toGrid } from "../../values/grids.ts";
import type { Scalar, Value, ValueGrid } from "../../values/Value.ts";
import type { FunctionGroup } from "../FunctionImplementation.ts";
import {
  findExact,
  firstLineOfGrid,
  orientationOf,
  searchSortedVector,
  type VectorOrientation,
  vectorItemAt,
} from "./findPlace.ts";

type Values = Scalar | ValueGrid;

/**
 * Returns the implementation of VLOOKUP, which searches the first column, or HLOOKUP, which searches the first row. An
 * empty lookup value counts as zero.
 */
const lookupIn =
  (line: VectorOrientation) =>
  (value: Scalar, table: Values, number: number, isSorted = true): Value => {
    const grid = toGrid(table);
    // Formulas count from 1. For three columns, 3 gives 2 and is valid, 4 gives 3 and is a lost
    // reference, and 0.5 gives -1 and is a wrong value.
    const at = Math.trunc(number) - 1;
    if (!(at >= 0)) return VALUE_ERROR;
    if (at >= (line === "column" ? grid.columns : grid.rows)) return REF_ERROR;
    const place = isSorted
      ? searchSortedVector(firstLineOfGrid(grid, line), value ?? 0)
      : findExact(grid, line, value ?? 0);
    if (place < 0) return NA_ERROR;
    return line === "column" ? grid.at(place, at) : grid.at(at, place);
  };

function match(value: Scalar, values: Values, type = 1): Value {
  const vector = toGrid(values);
  const line = orientationOf(vector);
  if (!line) return NA_ERROR;
  // 0 means an exact search, a negative type expects descending order, and all others expect
  // ascending order.
  const place = type === 0 ? findExact(vector, line, value ?? 0) : searchSortedVector(vector, value ?? 0, type < 0);
  return place < 0 ? NA_ERROR : place + 1;
}

/** If `result` is omitted, the last column or row of `searched` is used. */
function lookup(value: Scalar, searched: Values, result?: Values): Value {
  const grid = toGrid(searched);
  // Without `result`, a grid that is wider than tall is searched along its first row. A square one
  // is searched by column.
  const line = result === undefined ? (grid.columns > grid.rows ? "row" : "column") : (orientationOf(grid) ?? "column");
  const place = searchSortedVector(firstLineOfGrid(grid, line), value ?? 0);
  if (place < 0) return NA_ERROR;
  if (result !== undefined) {
    const results = toGrid(result);
    const isThere = orientationOf(results) !== undefined && place < results.rows * results.columns;
    return isThere ? vectorItemAt(results, place) : NA_ERROR;
  }
  return line === "column" ? grid.at(place, grid.columns - 1) : grid.at(grid.rows - 1, place);
}

export const lookupFunctions: FunctionGroup = {
  plain: {
    HLOOKUP: lookupIn("row"),
    LOOKUP: lookup,
    MATCH: match,
    VLOOKUP: lookupIn("column"),
  },
};
