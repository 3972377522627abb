/*
 * Works with the positions of cells rather than with their contents: it writes addresses, measures
 * ranges, cuts parts out of them and reads facts about the calling cell or the workbook. Plain
 * functions need only their arguments, while contextual ones first receive the call context and
 * may change it. Rows and columns count from 0 internally and from 1 in formulas, so numbers are
 * shifted on the way in and out.
 */
import { quoteSheetName } from "@zorvy/formulas";
import { columnName, MAX_COLUMNS, MAX_ROWS } from "@zorvy/ranges";
import { ArrayValue } from "../../values/ArrayValue.ts";
import { NA_ERROR, REF_ERROR, VALUE_ERROR } from "../../values/FormulaError.ts";
import { sliceGrid, toGrid } from "../../values/grids.ts";
import { Reference } from "../../values/Reference.ts";
import { ReferenceUnion } from "../../values/ReferenceUnion.ts";
import type { Scalar, Value, ValueGrid } from "../../values/Value.ts";
import type { CallContext, FunctionGroup } from "../FunctionImplementation.ts";

type Values = Scalar | ValueGrid;

/**
 * Returns an address. `absolute` determines which parts have a "$": both (1), the row (2), the column (3) or neither
 * (4).
 */
function address(row: number, column: number, absolute: Scalar = 1, isA1: Scalar = true, sheet?: string): Value {
  // An empty `absolute` arrives as null, which the default doesn't replace, so it's turned into 1
  // here.
  const [r, c, kind] = [Math.trunc(row), Math.trunc(column), Math.trunc(Number(absolute ?? 1))];
  if (!(r >= 1 && r <= MAX_ROWS && c >= 1 && c <= MAX_COLUMNS && kind >= 1 && kind <= 4)) return VALUE_ERROR;
  // The kinds 1 and 2 fix the row, and the odd kinds 1 and 3 fix the column.
  const [isRowFixed, isColumnFixed] = [kind <= 2, kind % 2 === 1];
  const prefix = sheet === undefined ? "" : `${quoteSheet(sheet)}!`;
  // Parts that aren't fixed are put in brackets, so row 2 and column 3 with kind 2 give "R2C[3]".
  if (isA1 === false || isA1 === 0) return `${prefix}R${isRowFixed ? r : `[${r}]`}C${isColumnFixed ? c : `[${c}]`}`;
  return `${prefix}${isColumnFixed ? "$" : ""}${columnName(c - 1)}${isRowFixed ? "$" : ""}${r}`;
}

/** The brackets around a file name don't require quotes. */
function quoteSheet(text: string): string {
  // A leading "[file]" is split off, so that only the sheet name decides whether quotes are
  // needed.
  const [, file = "", sheet = ""] = /^(\[[^\]]*\])?(.*)$/.exec(text)!;
  const quoted = sheet && quoteSheetName(sheet);
  // The opening quote has to come before the file, so the one from the quoted sheet name is cut
  // off: "[a]My sheet" becomes "'[a]My sheet'".
  return quoted === sheet ? text : `'${file}${quoted.slice(1)}`;
}

/** 0 means all rows or columns. In a single row, the first number is the column. */
function index(array: ValueGrid, row?: number, column?: number, area = 1): Value {
  // An area that the union doesn't have gives `undefined`, which leads to the error below. For a
  // single range, `area` has no effect.
  const grid = array instanceof ReferenceUnion ? array.areas[Math.trunc(area) - 1] : array;
  if (!grid) return REF_ERROR;
  // `INDEX(F1:I1,2)` therefore means row 0 and column 2. With an explicit column, the first number
  // stays the row.
  const isRow = grid.rows === 1 && column === undefined && grid.columns > 1;
  const [r, c] = isRow ? [0, Math.trunc(row ?? 0)] : [Math.trunc(row ?? 0), Math.trunc(column ?? 0)];
  if (r < 0 || c < 0) return VALUE_ERROR;
  if (r > grid.rows || c > grid.columns) return REF_ERROR;
  // 0 starts at the first line and spans all of them. For A1:C2 with row 0 and column 3, the slice
  // starts at row 0 and column 2 and has 2 rows and 1 column.
  return sliceGrid(grid, Math.max(0, r - 1), Math.max(0, c - 1), r ? 1 : grid.rows, c ? 1 : grid.columns);
}

export const referenceFunctions: FunctionGroup = {
  plain: {
    ADDRESS: address,
    AREAS: (cells: Reference | ReferenceUnion) => (cells instanceof ReferenceUnion ? cells.areas.length : 1),
    COLUMNS: (array: Values) => toGrid(array).columns,
    INDEX: index,
    ROWS: (array: Values) => toGrid(array).rows,
  },
  contextual: {
    HYPERLINK: (context, target: string, label?: Scalar) => {
      // The link is stored in the context as a side effect, because the returned value is only the
      // text to show.
      context.link = target;
      return label ?? target;
    },
    COLUMN: ({ cell }: CallContext, cells?: Reference) => {
      // `cell` holds the sheet, row and column in this order. Without an argument, the formula's
      // own cell counts.
      if (!cells) return cell[2] + 1;
      const first = cells.range[1] + 1;
      return cells.columns === 1 ? first : ArrayValue.from(1, cells.columns, (_, column) => first + column);
    },
    // Only the top left cell of the range is asked for its formula.
    FORMULATEXT: ({ workbook }, { sheet, range }: Reference) =>
      workbook.formulaAt(sheet, range[0], range[1]) ?? NA_ERROR,
    GETPIVOTDATA: ({ workbook }, data: string, { reader, sheet, range }: Reference, ...pairs: Scalar[]) => {
      // Each item at an odd index is joined with the one before it, so "a", 1, "b", 2 becomes
      // ["a", 1] and ["b", 2].
      const filters = pairs.flatMap((item, at) => (at % 2 ? [[String(pairs[at - 1]), item] as const] : []));
      const cell = workbook.findPivotCell([sheet, range[0], range[1]], data, filters);
      if (!cell) return REF_ERROR;
      const [, row, column] = cell;
      const found = new Reference(reader, sheet, [row, column, row, column]);
      // The found cell isn't among the arguments of the formula, so the workbook is told about it
      // before it's returned.
      workbook.follow(found);
      return found;
    },
    ROW: ({ cell }: CallContext, cells?: Reference) => {
      if (!cells) return cell[1] + 1;
      const first = cells.range[0] + 1;
      return cells.rows === 1 ? first : ArrayValue.from(cells.rows, 1, (row) => first + row);
    },
  },
};
