/*
 * Cuts, stacks, fills, filters and wraps arrays for worksheet formulas. Arguments pass through
 * `usedValuesOf` first, so whole rows and columns end early. Most functions then work out a list
 * of zero-based row or column indexes and build a new `ArrayValue` that reads the source through
 * it. Work on columns is often work on rows between two transpositions. Failures are returned as
 * error values, so a helper's result has to be tested with `isGrid` before it's transposed or
 * picked from again.
 */
import { ArrayValue } from "../../values/ArrayValue.ts";
import { CALC_ERROR, FormulaError, NA_ERROR, NUM_ERROR, VALUE_ERROR } from "../../values/FormulaError.ts";
import { haveSameColumns, haveSameRows, isGrid, toGrid, trimUnusedCells } from "../../values/grids.ts";
import type { Scalar, Value, ValueGrid } from "../../values/Value.ts";
import type { FunctionGroup } from "../FunctionImplementation.ts";

type Values = Scalar | ValueGrid;

/** Returns an argument as a grid without the unused end of whole rows and columns. */
export const usedValuesOf = (values: Values) => trimUnusedCells(toGrid(values));

function transpose(grid: ValueGrid): ValueGrid {
  return ArrayValue.from(grid.columns, grid.rows, (row, column) => grid.at(column, row));
}

/** Returns some rows of a grid, in the given order. */
export function pickRows(grid: ValueGrid, rows: readonly number[]): Value {
  // An array without rows can't be a result, so `DROP({1,2},2)` ends here with an error.
  if (rows.length === 0) return CALC_ERROR;
  return ArrayValue.from(rows.length, grid.columns, (row, column) => grid.at(rows[row]!, column));
}

function pickColumns(grid: ValueGrid, columns: readonly number[]): Value {
  if (columns.length === 0) return CALC_ERROR;
  return ArrayValue.from(grid.rows, columns.length, (row, column) => grid.at(row, columns[column]!));
}

/** Applies a function for rows to the columns of a grid. */
export function applyToColumns(work: (grid: ValueGrid) => Value, grid: ValueGrid): Value {
  // Each row that `work` sees is a column of `grid`. An error from `work` isn't a grid and is
  // passed on unchanged.
  const result = work(transpose(grid));
  return isGrid(result) ? transpose(result) : result;
}

const count = (length: number) => Array.from({ length }, (_, at) => at);

/**
 * Returns the row or column indexes for CHOOSEROWS and CHOOSECOLS, whose arguments count from 1, or backwards from -1.
 * `undefined` if one of them doesn't exist.
 */
function chosen(length: number, choices: readonly Values[]): number[] | undefined {
  const lines: number[] = [];
  for (const choice of choices) {
    // An empty cell isn't a valid number.
    for (const value of flatten(usedValuesOf(choice), 0, false) as Scalar[]) {
      // Anything but a number becomes 0, and 0 becomes -1, which the check at the end rejects.
      // With a length of 3, the choices 1, 3 and -1 give the indexes 0, 2 and 2, while -4 gives -1
      // and is rejected too.
      const number = typeof value === "number" ? Math.trunc(value) : 0;
      lines.push(number > 0 ? number - 1 : number < 0 ? length + number : -1);
    }
  }
  // A single bad choice invalidates the whole list. Duplicates and any order are allowed.
  return lines.every((line) => line >= 0 && line < length) ? lines : undefined;
}

/** Returns the indexes of the first `number` rows or columns, or of the last ones if `number` is negative. */
function taken(length: number, number: Scalar | undefined): number[] {
  const lines = count(length);
  // An omitted or empty argument keeps all lines, unlike the number 0, which takes none.
  if (typeof number !== "number") return lines;
  const limit = Math.trunc(number);
  // Zero needs its own case, because `slice(-0)` would return everything. With 3 lines, 2 gives
  // [0, 1] and -2 gives [1, 2]. A limit beyond the length takes all lines.
  return limit === 0 ? [] : limit > 0 ? lines.slice(0, limit) : lines.slice(limit);
}

function dropped(length: number, number: number): number[] {
  const lines = count(length);
  const limit = Math.trunc(number);
  // With 3 lines, 1 gives [1, 2] and -1 gives [0, 1]. A limit that reaches the length leaves an
  // empty list, which becomes an error when picking.
  return limit >= 0 ? lines.slice(limit) : lines.slice(0, limit);
}

function pick(grid: ValueGrid, rows: readonly number[], columns: readonly number[]): Value {
  const picked = pickRows(grid, rows);
  // Rows are picked first. If none are left, the error is returned before any column is read.
  return isGrid(picked) ? pickColumns(picked, columns) : picked;
}

function expand(array: Values, rows: Scalar = null, columns: Scalar = null, padWith: Scalar = NA_ERROR): Value {
  const grid = usedValuesOf(array);
  // An omitted or empty size keeps the current one, so `EXPAND({1,2},2,,0)` only adds a row of
  // zeros.
  const height = rows === null ? grid.rows : Math.trunc(Number(rows));
  const width = columns === null ? grid.columns : Math.trunc(Number(columns));
  // The condition is negated so that a size of NaN, as from text, also fails. Arrays can grow here
  // but not shrink.
  if (!(height >= grid.rows && width >= grid.columns)) return VALUE_ERROR;
  return ArrayValue.from(height, width, (row, column) =>
    row < grid.rows && column < grid.columns ? grid.at(row, column) : padWith,
  );
}

function filter(array: Values, include: Values, ifEmpty: Scalar = CALC_ERROR): Value {
  const grid = usedValuesOf(array);
  const tests = usedValuesOf(include);
  // A single row of tests selects columns if it's as wide as the grid. A grid with one column is
  // always filtered by rows. `{1,0,1}` on A1:C1 keeps the columns 0 and 2.
  const isByColumns = tests.rows === 1 && grid.columns > 1 && haveSameColumns(tests, grid);
  if (!isByColumns && !(tests.columns === 1 && haveSameRows(tests, grid))) return VALUE_ERROR;
  const lines: number[] = [];
  let error: FormulaError | undefined;
  // The tests form a single row or column, so either `row` or `column` is 0 and their sum is the
  // position. Returning true ends the walk at the first error.
  tests.walk((test, row, column) => {
    if (test instanceof FormulaError) error = test;
    else if (typeof test === "string") error = VALUE_ERROR;
    else if (test) lines.push(row + column);
    return error !== undefined;
  });
  if (error) return error;
  if (lines.length === 0) return ifEmpty;
  return isByColumns ? pickColumns(grid, lines) : pickRows(grid, lines);
}

/** Stacks arrays vertically. Narrower ones are filled with "#N/A". */
function stack(arrays: readonly ValueGrid[]): ArrayValue {
  // The widest array sets the width for all, and the items are then added row by row, as
  // `ArrayValue` is given them.
  const width = Math.max(...arrays.map((grid) => grid.columns));
  const items: Scalar[] = [];
  for (const grid of arrays) {
    for (let row = 0; row < grid.rows; row++) {
      for (let column = 0; column < width; column++) {
        items.push(column < grid.columns ? grid.at(row, column) : NA_ERROR);
      }
    }
  }
  return new ArrayValue(items.length / width, width, items);
}

/** Returns all items in one list. `ignored` omits empty cells (1), errors (2) or both (3). */
function flatten(array: Values, ignored: number, isByColumns: boolean): Scalar[] | FormulaError {
  // The loops read row by row, so a transposed grid yields the items column by column.
  const grid = isByColumns ? transpose(usedValuesOf(array)) : usedValuesOf(array);
  const items: Scalar[] = [];
  for (let row = 0; row < grid.rows; row++) {
    for (let column = 0; column < grid.columns; column++) {
      const item = grid.at(row, column);
      // `ignored` is a pair of bits: 1 is set in 1 and 3, and 2 is set in 2 and 3.
      if (ignored & 1 && item === null) continue;
      if (ignored & 2 && item instanceof FormulaError) continue;
      items.push(item);
    }
  }
  // Other numbers also have such bits, so the items collected for them are discarded here. NaN
  // fails as well.
  if (!(ignored >= 0 && ignored <= 3)) return VALUE_ERROR;
  return items.length > 0 ? items : CALC_ERROR;
}

function toColumn(array: Values, ignored = 0, isByColumns = false): Value {
  const items = flatten(array, Math.trunc(ignored), isByColumns);
  return items instanceof FormulaError ? items : new ArrayValue(items.length, 1, items);
}

function wrapRows(vector: Values, length: number, padWith: Scalar = NA_ERROR): Value {
  const grid = usedValuesOf(vector);
  // Only a single row or column has an unambiguous order to wrap.
  if (grid.rows > 1 && grid.columns > 1) return VALUE_ERROR;
  if (!(length >= 1)) return NUM_ERROR;
  // Empty cells are kept, so they take up places in the result.
  const items = flatten(grid, 0, false) as Scalar[];
  const width = Math.trunc(length);
  // Three items with a width of 2 need ceil(1.5) = 2 rows. The last place is 1 * 2 + 1 = 3, which
  // is past the items and gets `padWith`.
  return ArrayValue.from(Math.ceil(items.length / width), width, (row, column) => {
    const place = row * width + column;
    return place < items.length ? items[place]! : padWith;
  });
}

export const arrayFunctions: FunctionGroup = {
  plain: {
    CHOOSECOLS: (array: Values, ...choices: Values[]) => {
      const columns = chosen(usedValuesOf(array).columns, choices);
      return columns ? pickColumns(usedValuesOf(array), columns) : VALUE_ERROR;
    },
    CHOOSEROWS: (array: Values, ...choices: Values[]) => {
      // The length is that of the used part, so -1 in a whole column means its last used row.
      const rows = chosen(usedValuesOf(array).rows, choices);
      return rows ? pickRows(usedValuesOf(array), rows) : VALUE_ERROR;
    },
    DROP: (array: Values, rows = 0, columns = 0) => {
      const grid = usedValuesOf(array);
      return pick(grid, dropped(grid.rows, rows), dropped(grid.columns, columns));
    },
    EXPAND: expand,
    FILTER: filter,
    // Stacking transposed arrays and transposing the result puts them side by side. The filler for
    // narrower arrays thus ends up below the shorter ones.
    HSTACK: (...arrays: Values[]) => transpose(stack(arrays.map((array) => transpose(usedValuesOf(array))))),
    TAKE: (array: Values, rows?: Scalar, columns?: Scalar) => {
      const grid = usedValuesOf(array);
      return pick(grid, taken(grid.rows, rows), taken(grid.columns, columns));
    },
    TOCOL: toColumn,
    TOROW: (array: Values, ignored?: number, isByColumns?: boolean) => {
      const column = toColumn(array, ignored, isByColumns);
      return isGrid(column) ? transpose(column) : column;
    },
    TRANSPOSE: (array: Values) => transpose(usedValuesOf(array)),
    VSTACK: (...arrays: Values[]) => stack(arrays.map(usedValuesOf)),
    WRAPCOLS: (vector: Values, length: number, padWith?: Scalar) => {
      // Each wrapped row becomes a column: `{1,2,3}` with a length of 2 is wrapped to 1, 2 and 3,
      // padding, and then turned.
      const rows = wrapRows(vector, length, padWith);
      return isGrid(rows) ? transpose(rows) : rows;
    },
    WRAPROWS: wrapRows,
  },
};
