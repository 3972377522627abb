import { type ExternalCall, FormulaError, isGrid, type Scalar, type Value } from "@zorvy/calculation";
import type { CellPath } from "@zorvy/ranges";
import type { InstructionContext } from "@zorvy/sheet-operations";
import { type Cells, memoizeByObject, type SpreadsheetModel } from "@zorvy/workbook";

/** What those who answer formulas from outside need of the workbook. */
export interface CalculatedWorkbook {
  readonly model: SpreadsheetModel;
  /** Whether the formula of a cell was typed just now, or is still waiting for its answer. */
  isNew(cell: CellPath): boolean;
  /** What a formula without its "=" gives as it reads from a cell. Nothing for one that asks a server. */
  evaluate(formula: string, cell: CellPath): Scalar | undefined;
  /** Works out the formulas of some cells anew. */
  demand(cells: readonly CellPath[]): void;
  /** Changes the workbook as a part of what the user did last, where it can be edited. */
  complete(edit: (context: InstructionContext) => unknown): void;
}

/** The formulas of a sheet that ask a server. They are few among many, so they are looked for once. */
const outsideCalls = memoizeByObject((cells: Cells) => {
  const calls: (readonly [row: number, column: number, formula: string])[] = [];
  cells.walkFormulas((row, column, { v_: formula = "" }) => {
    if (/(?:ELVANIPRO|IMPORTRANGE)\(/i.test(formula)) calls.push([row, column, formula.toUpperCase()]);
  });
  return calls;
});

/** The cells whose formulas call a function, on one sheet or on all. */
export function cellsCalling(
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
 * Drops what is known of cells, by their places, whose formulas are gone. Returns whether there were any: the remaining
 * formulas may have moved then, and have to be worked out anew to say where they are.
 */
export function dropMissing(known: Map<string, unknown>, cells: readonly CellPath[]): boolean {
  const places = new Set(cells.map((cell) => cell.join()));
  const missing = [...known.keys()].filter((place) => !places.has(place));
  for (const place of missing) known.delete(place);
  return missing.length > 0;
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
