/*
 * Finds the place of a value in a single row or column, then either returns it as a position or
 * uses it to cut a row or column out of a second grid. Both formula functions go through one
 * helper that checks the shape and the modes and passes on to the search strategy that fits: empty
 * cells, binary search, patterns, or an index of values with a fallback to the nearest one. Places
 * count from 0, -1 means that nothing matches, and undefined means that the arguments are invalid.
 */
import { compareValues } from "../../values/compareValues.ts";
import { NA_ERROR, VALUE_ERROR } from "../../values/FormulaError.ts";
import { haveSameColumns, haveSameRows, sliceGrid, toGrid } from "../../values/grids.ts";
import { NumberOrder } from "../../values/NumberOrder.ts";
import { Reference } from "../../values/Reference.ts";
import type { Scalar, Value, ValueGrid } from "../../values/Value.ts";
import { wildcardRegExp } from "../../values/wildcards.ts";
import type { FunctionGroup } from "../FunctionImplementation.ts";
import {
  findExact,
  orientationOf,
  searchSortedVector,
  type VectorOrientation,
  valueIndexOf,
  vectorItemAt,
} from "./findPlace.ts";

type Values = Scalar | ValueGrid;

/** What matches the value: only equal items (0), also the next smaller (-1) or larger (1) one, or a pattern (2). */
type MatchMode = 0 | -1 | 1 | 2;

/** Searches from the first (1) or last (-1) item, or by binary search in ascending (2) or descending (-2) order. */
type SearchMode = 1 | -1 | 2 | -2;

function find(
  vector: ValueGrid,
  line: VectorOrientation,
  value: Scalar,
  matchMode: MatchMode,
  searchMode: SearchMode,
): number {
  // Empty cells have a search of their own, which runs before either mode is looked at.
  if (value === null) return findEmpty(vector);
  if (searchMode === 2 || searchMode === -2) return findByHalves(vector, value, matchMode, searchMode < 0);
  const isLast = searchMode === -1;
  if (matchMode === 2 && typeof value === "string") {
    if (!isLast) return findExact(vector, line, value);
    const pattern = wildcardRegExp(value);
    return findLast(vector, (item) => typeof item === "string" && pattern.test(item));
  }
  const index = valueIndexOf(vector, line);
  // Equal items win over near ones, so the nearest value is sought only if this gives -1.
  const exact = isLast ? (index.all(value).at(-1) ?? -1) : index.first(value);
  if (exact >= 0 || matchMode === 0 || matchMode === 2) return exact;
  const nearest =
    typeof value === "number" ? orderOf(vector).nearest(value, matchMode) : findNearest(vector, value, matchMode);
  // The nearest value comes from the vector itself, so it has at least one place. In 10, 20, 20,
  // 40, a search for 30 with mode -1 finds 20, which is place 1 from the start and place 2 from
  // the end.
  return nearest === undefined ? -1 : isLast ? index.all(nearest).at(-1)! : index.first(nearest);
}

/** Returns the sorted numbers of a row or column. For a range, they are cached and shared by all formulas. */
function orderOf(vector: ValueGrid): NumberOrder {
  return vector instanceof Reference ? vector.reader.derived(vector, NumberOrder.ofCells) : new NumberOrder(vector);
}

function findEmpty(vector: ValueGrid): number {
  const length = Math.max(vector.rows, vector.columns);
  for (let place = 0; place < length; place++) if (vectorItemAt(vector, place) === null) return place;
  return -1;
}

function findLast(vector: ValueGrid, test: (item: Scalar) => boolean): number {
  let last = -1;
  vector.walk((item, row, column) => {
    // A vector has one row or one column, so one of the two offsets is 0 and their sum is the
    // place.
    if (test(item)) last = row + column;
  });
  return last;
}

/** Returns the greatest smaller value (-1) or the smallest greater value (1) of the same type. */
function findNearest(vector: ValueGrid, value: Scalar, side: -1 | 1): Scalar | undefined {
  let nearest: Scalar | undefined;
  vector.walk((item) => {
    if (typeof item !== typeof value || compareValues(item, value) !== side) return;
    // Keeps the candidate closest to the value: with side -1, a later item replaces the current
    // one only if it is greater.
    if (nearest === undefined || compareValues(item, nearest) === -side) nearest = item;
  });
  return nearest;
}

function findByHalves(vector: ValueGrid, value: Scalar, matchMode: MatchMode, isDescending: boolean): number {
  const place = searchSortedVector(vector, value, isDescending);
  if (place >= 0 && compareValues(vectorItemAt(vector, place), value) === 0) return place;
  if (matchMode === 0 || matchMode === 2) return -1;
  // The binary search ends next to the position where the value would be inserted.
  const sought = matchMode === (isDescending ? 1 : -1) ? place : place + 1;
  return sought < Math.max(vector.rows, vector.columns) ? sought : -1;
}

/**
 * Keeps invalid arguments (undefined) apart from a missing value (-1), because the callers answer
 * them differently.
 */
function findPlace(value: Scalar, vector: ValueGrid, matchMode: number, searchMode: number): number | undefined {
  const line = orientationOf(vector);
  const areModes = [0, -1, 1, 2].includes(matchMode) && [1, -1, 2, -2].includes(searchMode);
  if (line && areModes) return find(vector, line, value, matchMode as MatchMode, searchMode as SearchMode);
}

export const xlookupFunctions: FunctionGroup = {
  plain: {
    XLOOKUP: (
      value: Scalar,
      searched: Values,
      result: Values,
      ifNotFound: Scalar = NA_ERROR,
      matchMode = 0,
      searchMode = 1,
    ): Value => {
      const vector = toGrid(searched);
      const results = toGrid(result);
      // A single searched cell fits both directions, so the result decides: with several result
      // rows it counts as a row, and the whole result column is returned.
      const isRow = vector.rows === 1 && (vector.columns > 1 || results.rows > 1);
      const isSameLength = isRow ? haveSameColumns(vector, results) : haveSameRows(vector, results);
      const place = findPlace(value, vector, matchMode, searchMode);
      // Invalid arguments are reported before `ifNotFound` is considered, so that it can't hide
      // them.
      if (place === undefined || !isSameLength) return VALUE_ERROR;
      if (place < 0) return ifNotFound;
      return isRow ? sliceGrid(results, 0, place, results.rows, 1) : sliceGrid(results, place, 0, 1, results.columns);
    },
    XMATCH: (value: Scalar, searched: Values, matchMode = 0, searchMode = 1): Value => {
      const place = findPlace(value, toGrid(searched), matchMode, searchMode);
      return place === undefined ? VALUE_ERROR : place < 0 ? NA_ERROR : place + 1;
    },
  },
};
