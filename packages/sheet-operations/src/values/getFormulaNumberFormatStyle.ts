import { extractFormulaPaths, type FormulaReference, FormulaScanner, formatKindOf } from "@zorvy/formulas";
import { CellKind, type SpreadsheetModel } from "@zorvy/workbook";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { applyNumberFormatCode } from "../formats/setNumberFormat.ts";
import { cellsOfReference } from "../references/cellsOfReference.ts";
import { cellFormatAt, cellFormatOf } from "../styles/cellFormat.ts";
import { GENERAL, setNumberFormatDecimals } from "../styles/numberFormats.ts";
import { resultFormatCode } from "./resultFormatCode.ts";

/** One of the columns that a formula fills, of so many. */
interface FilledColumn {
  readonly index: number;
  readonly count: number;
}

/**
 * The style for a cell that gets a formula, or a value of one that fills several cells. Unless it has a number format,
 * it takes one that suits what is calculated.
 */
export function getFormulaNumberFormatStyle(
  context: InstructionContext,
  sheet: number,
  formula: string,
  style: number,
  column: FilledColumn = { index: 0, count: 1 },
): number {
  const { model } = context;
  if (cellFormatOf(model.styleSheet, style).formatCode !== GENERAL) return style;
  const code = resultFormatCode(formula, (reference) => {
    const own = formatCodeAt(model, sheet, reference, column);
    // In the format for texts, the formula would turn into one when it is next edited.
    return own === GENERAL || own === "@" ? undefined : own;
  });
  if (!code) return style;
  // As its first cell is shown, 15%/12 would read 1%, and 1 000/7 143.
  const isRounded = isWhole(code) && givesFractions(model, sheet, formula, formatKindOf(code) === "percent");
  return applyNumberFormatCode(context, style, isRounded ? setNumberFormatDecimals(code, 2) : code);
}

/** Whether a format shows numbers, amounts or shares without their decimals. */
function isWhole(code: string): boolean {
  return /^(number|currency|percent)$/.test(formatKindOf(code)) && setNumberFormatDecimals(code, 0) === code;
}

/**
 * Whether a formula divides, or, unless it gives a share, reads other shares or numbers that are shown with decimals.
 */
function givesFractions(model: SpreadsheetModel, ownSheet: number, formula: string, isShare: boolean): boolean {
  for (const scanner = new FormulaScanner(formula); scanner.next(); ) {
    const { type, start, end } = scanner;
    if (type === "division") return true;
    if (isShare) continue;
    if (type === "percent") return true;
    if (type === "number" && !Number.isInteger(Number(formula.slice(start, end)))) return true;
  }
  if (isShare) return false;
  return extractFormulaPaths(formula).some((reference) => {
    const cells = cellsOfReference(model, ownSheet, reference);
    if (!cells) return false;
    const [sheet, top, left, bottom, right] = cells;
    const { sheetData } = model.worksheet[sheet]!;
    // The formula of one row is mostly filled down its list.
    let [first, last] = [top, bottom];
    const isNext = (row: number) => top === bottom && row >= 0 && sheetData.kindAt(row, left) === CellKind.Number;
    while (isNext(first - 1)) first--;
    while (top >= 0 && isNext(last + 1)) last++;
    let has = false;
    sheetData.walk([first, left, last, right], (row, col) => {
      if (sheetData.kindAt(row, col) !== CellKind.Number || Number.isInteger(sheetData.numberAt(row, col)))
        return false;
      const { formatCode } = cellFormatAt(model, [sheet, row, col]);
      return (has = formatKindOf(formatCode) === "percent" || !isWhole(formatCode));
    });
    return has;
  });
}

/** Of the first cell that a reference means, or of the one for a column where it has as many as are filled. */
function formatCodeAt(
  model: SpreadsheetModel,
  ownSheet: number,
  reference: FormulaReference,
  { index, count }: FilledColumn,
): string | undefined {
  const cells = cellsOfReference(model, ownSheet, reference);
  if (!cells) return undefined;
  const [sheet, top, left, , right] = cells;
  const col = Math.max(left, 0) + (right - left + 1 === count ? index : 0);
  return cellFormatAt(model, [sheet, Math.max(top, 0), col]).formatCode;
}
