import { type ExternalCall, FormulaError, isGrid, type Scalar, type Value } from "@zorvy/calculation";
import type { CellPath } from "@zorvy/ranges";
import type { InstructionContext } from "@zorvy/sheet-operations";
import { type Cells, memoizeByObject, type SpreadsheetModel } from "@zorvy/workbook";

/** The access to the workbook for functions that get their values from a server. */
export interface CalculatedWorkbook {
  readonly model: SpreadsheetModel;
  /** Whether the formula of a cell was just entered, or is still waiting for its value. */
  isNew(cell: CellPath): boolean;
  /**
   * Calculates a formula, without its "=", as if it were in `cell`. Returns `undefined` for one that needs a server.
   */
  evaluate(formula: string, cell: CellPath): Scalar | undefined;
  /** Recalculates the formulas of some cells. */
  recalculate(cells: readonly CellPath[]): void;
  /** Changes the workbook as part of the last undo step, unless the workbook is read-only. */
  appendToLastStep(edit: (context: InstructionContext) => unknown): void;
}

/** Returns the formulas of a sheet that need a server. They are few among many, so they are cached. */
const outsideCalls = memoizeByObject((cells: Cells) => {
  const calls: (readonly [row: number, column: number, formula: string])[] = [];
  cells.walkFormulas((row, column, { v_: formula = "" }) => {
    if (/(?:ELVANIPRO|IMPORTRANGE)\(/i.test(formula)) calls.push([row, column, formula.toUpperCase()]);
  });
  return calls;
});

/** Returns the cells whose formulas call a function, on one sheet or on all. */
export function cellsCallingFunction(
  { worksheet }: SpreadsheetModel,
  name: ExternalCall["name"],
  onlySheet?: number,
): CellPath[] {
  return worksheet.flatMap((sheet, index) => {
    if (!sheet || (onlySheet ?? index) !== index) return [];
    const calls = outsideCalls(sheet.sheetData).filter(([, , formula]) => formula.includes(`${name}(`));
    return calls.map(([row, column]): CellPath => [index, row, column]);
  });
}

/**
 * Deletes the entries for cells that no longer have such a formula. Returns whether there were any. In that case the
 * remaining formulas may have moved and must be recalculated to update their addresses.
 */
export function deleteStaleEntries(known: Map<string, unknown>, cells: readonly CellPath[]): boolean {
  const places = new Set(cells.map((cell) => cell.join()));
  const missing = [...known.keys()].filter((place) => !places.has(place));
  for (const place of missing) known.delete(place);
  return missing.length > 0;
}

/** Returns the values of an argument as text, row by row, without empty cells at the ends. */
export function argumentTexts(value: Value | undefined): string[][] {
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
