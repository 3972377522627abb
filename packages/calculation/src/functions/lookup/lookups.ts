/*
 * Answers lookups in two steps: a search yields a zero-based place in a row or column, and that
 * place is then used to read a cell or is returned as a position. The searches signal a miss with
 * a negative place, which becomes an error value here. The sorted search is the default and relies
 * on the order of the data.
 */
import { LOST_CELLS, NOT_AVAILABLE, WRONG_VALUE } from "../../values/FormulaError.ts";
import { toGrid } from "../../values/grids.ts";
import type { Grid, Scalar, Value } from "../../values/Value.ts";
import type { FunctionFamily } from "../FunctionBody.ts";
import { findExact, findSorted, firstLine, itemAt, type Line, lineOf } from "./findPlace.ts";

type Values = Scalar | Grid;

/**
 * Returns the implementation of VLOOKUP, which searches the first column, or HLOOKUP, which searches the first row. An
 * empty lookup value counts as zero.
 */
const lookupIn =
  (line: Line) =>
  (value: Scalar, table: Values, number: number, isSorted = true): Value => {
    const grid = toGrid(table);
    const at = Math.trunc(number) - 1;
    // The negated comparison also catches NaN, which `at < 0` would let through.
    if (!(at >= 0)) return WRONG_VALUE;
    if (at >= (line === "column" ? grid.columns : grid.rows)) return LOST_CELLS;
    // In a first column of 1, 3, 3, 7, a sorted search for 6.9 ends at the second 3, while an
    // exact one finds nothing.
    const place = isSorted ? findSorted(firstLine(grid, line), value ?? 0) : findExact(grid, line, value ?? 0);
    if (place < 0) return NOT_AVAILABLE;
    return line === "column" ? grid.at(place, at) : grid.at(at, place);
  };

function match(value: Scalar, values: Values, type = 1): Value {
  const vector = toGrid(values);
  const line = lineOf(vector);
  // A block with several rows and columns has no single position to return.
  if (!line) return NOT_AVAILABLE;
  const place = type === 0 ? findExact(vector, line, value ?? 0) : findSorted(vector, value ?? 0, type < 0);
  return place < 0 ? NOT_AVAILABLE : place + 1;
}

/** If `result` is omitted, the last column or row of `searched` is used. */
function lookup(value: Scalar, searched: Values, result?: Values): Value {
  const grid = toGrid(searched);
  const line = result === undefined ? (grid.columns > grid.rows ? "row" : "column") : (lineOf(grid) ?? "column");
  const place = findSorted(firstLine(grid, line), value ?? 0);
  if (place < 0) return NOT_AVAILABLE;
  if (result !== undefined) {
    const results = toGrid(result);
    // `results` may be shorter than the searched line. As it's a single row or column, the product
    // is its length.
    const isThere = lineOf(results) !== undefined && place < results.rows * results.columns;
    return isThere ? itemAt(results, place) : NOT_AVAILABLE;
  }
  // The place counts along the searched line, so the result comes from the opposite edge of the
  // same grid.
  return line === "column" ? grid.at(place, grid.columns - 1) : grid.at(grid.rows - 1, place);
}

export const lookups: FunctionFamily = {
  plain: {
    HLOOKUP: lookupIn("row"),
    LOOKUP: lookup,
    MATCH: match,
    VLOOKUP: lookupIn("column"),
  },
};
