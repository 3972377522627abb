/*
 * Sorts arrays and removes their duplicates by computing a list of row indexes and letting
 * `pickRows` build the result. Values to compare are collected in keys before sorting, so the grid
 * itself never changes. To work on columns, the same row functions run through `applyToColumns`,
 * which transposes the grid before and after.
 */
import { compareValues } from "../../values/compareValues.ts";
import { VALUE_ERROR } from "../../values/FormulaError.ts";
import type { Scalar, Value, ValueGrid } from "../../values/Value.ts";
import { equalityKeyOf } from "../../values/ValueIndex.ts";
import type { FunctionGroup } from "../FunctionImplementation.ts";
import { applyToColumns, pickRows, usedValuesOf } from "./arrayFunctions.ts";

type Values = Scalar | ValueGrid;

/** Values to sort by, in ascending (1) or descending (-1) order. */
interface SortKey {
  /**
   * There's one value for each row to be sorted, at the index of that row.
   */
  readonly values: readonly Scalar[];
  readonly order: number;
}

/** Empty cells come last in both orders. */
function compareInOrder(first: Scalar, second: Scalar, order: number): number {
  // If only `first` is empty, this gives 1 - 0 = 1 and moves it back. `order` isn't applied, or
  // else descending order would put empty cells first.
  if (first === null || second === null) return Number(first === null) - Number(second === null);
  return compareValues(first, second) * order;
}

function sortRows(grid: ValueGrid, keys: readonly SortKey[]): Value {
  // Sorting indexes keeps the link between rows and key values, which are stored by original row.
  const rows = Array.from({ length: grid.rows }, (_, row) => row);
  rows.sort((a, b) => {
    // A later key matters only if all earlier ones are equal.
    for (const { values, order } of keys) {
      const result = compareInOrder(values[a]!, values[b]!, order);
      if (result !== 0) return result;
    }
    // Rows with equal keys keep their original order, also when descending.
    return a - b;
  });
  return pickRows(grid, rows);
}

function itemsOf(values: Values): Scalar[] {
  const grid = usedValuesOf(values);
  // Items are read row by row: with 3 columns, item 4 is in row 1 and column 1.
  return Array.from({ length: grid.rows * grid.columns }, (_, at) =>
    grid.at(Math.floor(at / grid.columns), at % grid.columns),
  );
}

const isOrder = (order: Scalar | undefined) => order === 1 || order === -1;

function sort(array: Values, index: Values = 1, order: Values = 1, isByColumns = false): Value {
  const grid = usedValuesOf(array);
  const orders = itemsOf(order);
  // Numbers count from 1. Text turns into NaN, which fails both comparisons below.
  const lines = itemsOf(index).map((number) => Math.trunc(Number(number)) - 1);
  const length = isByColumns ? grid.rows : grid.columns;
  if (!orders.every(isOrder) || !lines.every((line) => line >= 0 && line < length)) return VALUE_ERROR;
  // If there are fewer orders than lines, the last order applies to the rest.
  const sortByLines = (rows: ValueGrid) =>
    sortRows(
      rows,
      lines.map((line, at) => ({
        values: Array.from({ length: rows.rows }, (_, row) => rows.at(row, line)),
        order: Number(orders[at] ?? orders.at(-1)),
      })),
    );
  return isByColumns ? applyToColumns(sortByLines, grid) : sortByLines(grid);
}

function sortBy(array: Values, ...others: (Values | undefined)[]): Value {
  const grid = usedValuesOf(array);
  const keys: SortKey[] = [];
  let isByColumns = false;
  // The arguments alternate between an array to sort by and its order, which is ascending if
  // omitted.
  for (let at = 0; at < others.length; at += 2) {
    const by = usedValuesOf(others[at]!);
    const order = others[at + 1] ?? 1;
    isByColumns = by.rows === 1 && by.columns === grid.columns && grid.columns > 1;
    // A key needs exactly one value for each row or column, as `sortRows` looks values up by
    // index.
    const hasLength = isByColumns || (by.columns === 1 && by.rows === grid.rows);
    if (!hasLength || !isOrder(order as Scalar)) return VALUE_ERROR;
    keys.push({ values: itemsOf(by), order: Number(order) });
  }
  return isByColumns ? applyToColumns((rows) => sortRows(rows, keys), grid) : sortRows(grid, keys);
}

/** Returns the distinct rows or, with `isOnce`, only those without duplicates. */
function uniqueRows(grid: ValueGrid, isOnce: boolean): Value {
  const rowsByKey = new Map<string, number[]>();
  for (let row = 0; row < grid.rows; row++) {
    let key = "";
    for (let column = 0; column < grid.columns; column++) {
      const value = equalityKeyOf(grid.at(row, column));
      // The type keeps 1 and "1" apart. Text is quoted and escaped, so spaces in it can't be
      // mistaken for the gap between two columns.
      key += `${typeof value}${typeof value === "string" ? JSON.stringify(value) : value} `;
    }
    const rows = rowsByKey.get(key);
    if (rows) rows.push(row);
    else rowsByKey.set(key, [row]);
  }
  // A map keeps the order of insertion, so the groups stay in the order in which their first rows
  // appear.
  const groups = [...rowsByKey.values()].filter((rows) => !isOnce || rows.length === 1);
  return pickRows(
    grid,
    groups.map(([first]) => first!),
  );
}

export const sortingFunctions: FunctionGroup = {
  plain: {
    SORT: sort,
    SORTBY: sortBy,
    UNIQUE: (array: Values, isByColumns = false, isOnce = false) => {
      const grid = usedValuesOf(array);
      return isByColumns ? applyToColumns((rows) => uniqueRows(rows, isOnce), grid) : uniqueRows(grid, isOnce);
    },
  },
};
