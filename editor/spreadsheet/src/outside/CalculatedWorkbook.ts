import { FormulaError, isGrid, type Scalar, type Value } from "@zorvy/calculation";
import type { CellPath } from "@zorvy/ranges";
import type { InstructionContext } from "@zorvy/sheet-operations";
import type { SpreadsheetModel } from "@zorvy/workbook";

/** What those who answer formulas from outside need of the workbook. */
export interface CalculatedWorkbook {
  readonly model: SpreadsheetModel;
  /** Whether a cell has shown a result before, which it then keeps. An error that only says why there is none doesn't count. */
  hasResult(cell: CellPath): boolean;
  /** Works out the formulas of some cells anew. */
  demand(cells: readonly CellPath[]): void;
  /** Changes the workbook as a part of what the user did last. */
  complete(edit: (context: InstructionContext) => unknown): void;
}

/** The cells whose formulas call a function. */
export function cellsCalling({ worksheet }: SpreadsheetModel, name: string): CellPath[] {
  const cells: CellPath[] = [];
  worksheet.forEach((sheet, index) => {
    sheet?.sheetData.walkFormulas((row, column, { v_: formula = "" }) => {
      if (formula.toUpperCase().includes(`${name}(`)) cells.push([index, row, column]);
    });
  });
  return cells;
}

/** The texts of an argument, row by row, as far as there are any. */
export function textsOf(value: Value | undefined): string[][] {
  if (!isGrid(value)) return [[textOf(value as Scalar)]];
  const rows: string[][] = [];
  value.walk((item, row, column) => {
    for (let at = rows.length; at <= row; at++) rows.push([]);
    const cells = rows[row]!;
    while (cells.length < column) cells.push("");
    cells[column] = textOf(item);
  });
  return rows;
}

function textOf(value: Scalar | undefined): string {
  return value instanceof FormulaError ? value.code : String(value ?? "");
}
