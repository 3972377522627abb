/*
 * Answers references to other files from the cell values that the workbook keeps for them. A
 * lookup goes from the file's position to its link, then to the sheet's data, whose cells are
 * indexed once and reused. A single cell gives a scalar, and a larger range gives an array cut to
 * what is stored.
 */
import { isSameName } from "@zorvy/formulas";
import { fromA1Text, type Range } from "@zorvy/ranges";
import { memoizeByObject, type PartNode, type SpreadsheetModel } from "@zorvy/workbook";
import { ArrayValue } from "../values/ArrayValue.ts";
import { FormulaError } from "../values/FormulaError.ts";
import type { Scalar } from "../values/Value.ts";

interface KnownCells {
  /**
   * Keyed by zero-based "row,column", so B3 is "2,1".
   */
  readonly values: ReadonlyMap<string, Scalar>;
  /**
   * Stays -1 if no cell has a value, as does the last column.
   */
  readonly lastRow: number;
  readonly lastColumn: number;
}

/**
 * The cache depends on the identity of the row array, so formulas that read the same sheet share
 * one index.
 */
const knownCells = memoizeByObject((rows: PartNode<"s:CT_ExternalSheetData">["row"]): KnownCells => {
  const values = new Map<string, Scalar>();
  let [lastRow, lastColumn] = [-1, -1];
  for (const { r, t, v } of rows.flatMap(({ cell }) => cell)) {
    const [row, column] = fromA1Text(r ?? "") ?? [];
    if (row === undefined || column === undefined || !v) continue;
    values.set(`${row},${column}`, toScalar(v.v_, t));
    [lastRow, lastColumn] = [Math.max(row, lastRow), Math.max(column, lastColumn)];
  }
  return { values, lastRow, lastColumn };
});

/**
 * Returns stored values of another file, which is given by its position in the workbook's list, such as "[1]". The
 * workbook stores only cells that its formulas have read, and omits empty ones. As a missing cell may have any value,
 * `undefined` is returned for it.
 */
export function storedValuesOfFile(
  { workbook }: SpreadsheetModel,
  file: string,
  sheet: string | undefined,
  [top, left, bottom, right]: Range,
): Scalar | ArrayValue | undefined {
  // "[1]" leads to index 0. Any other form gives NaN, which finds no link, and the result is
  // undefined.
  const link = workbook.externalReferences?.externalReference[Number(/^\[(\d+)\]$/.exec(file)?.[1]) - 1]?.externalLink;
  const { sheetNames, sheetDataSet } = link?.externalBook ?? {};
  const index = sheetNames?.sheetName.findIndex(({ val }) => isSameName(val, sheet)) ?? -1;
  const data = sheetDataSet?.sheetData.find(({ sheetId }) => sheetId === index);
  if (!data) return undefined;
  const { values, lastRow, lastColumn } = knownCells(data.row);
  // A negative top or left marks whole columns or rows, which are never a single cell.
  const isCell = top >= 0 && left >= 0 && top === bottom && left === right;
  if (isCell) return values.get(`${top},${left}`);
  const [firstRow, firstColumn] = [Math.max(top, 0), Math.max(left, 0)];
  // For A:C with a last stored row of index 9, this gives 9 - 0 + 1 = 10 rows. Without stored
  // cells it gives 0, and the result is undefined.
  const rows = (top < 0 ? lastRow : bottom) - firstRow + 1;
  const columns = (left < 0 ? lastColumn : right) - firstColumn + 1;
  if (rows < 1 || columns < 1) return undefined;
  // Within an array, a cell that isn't stored becomes null.
  return ArrayValue.from(
    rows,
    columns,
    (row, column) => values.get(`${firstRow + row},${firstColumn + column}`) ?? null,
  );
}

/**
 * A cell without a type counts as a number, and types not handled here stay text.
 */
function toScalar(text: string, type = "n"): Scalar {
  if (type === "n") return Number(text);
  if (type === "b") return text === "1" || text === "true";
  return type === "e" ? FormulaError.parse(text) : text;
}
