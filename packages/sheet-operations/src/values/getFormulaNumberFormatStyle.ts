import { type FormulaReference, formatKindOf } from "@zorvy/formulas";
import type { CellPath } from "@zorvy/ranges";
import type { SpreadsheetModel } from "@zorvy/workbook";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { applyNumberFormatCode } from "../formats/setNumberFormat.ts";
import { cellsOfReference } from "../references/cellsOfReference.ts";
import { cellFormatAt, cellFormatOf, styleAt } from "../styles/cellFormat.ts";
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
  return code ? applyNumberFormatCode(context, style, code) : style;
}

/** Whether a format shows numbers, amounts or shares without their decimals. */
export function isWhole(code: string): boolean {
  return /^(number|currency|percent)$/.test(formatKindOf(code)) && setNumberFormatDecimals(code, 0) === code;
}

/**
 * The style of a cell once it shows a result. A number format without decimals that its formula has taken from other
 * cells gets some with the first result that has any. What comes from a file keeps its format.
 */
export function styleForResult(context: InstructionContext, [sheet, row, col]: CellPath, result: number): number {
  const worksheet = context.worksheet(sheet);
  const style = styleAt(worksheet, row, col);
  const taken = worksheet.sheetData.formulaAt(row, col)?.takenFormat_;
  const isTaken = taken !== undefined && cellFormatOf(context.model.styleSheet, style).formatCode === taken;
  return isTaken ? styleWithDecimals(context, style, result) : style;
}

export function styleWithDecimals(context: InstructionContext, style: number, result: number): number {
  const { formatCode } = cellFormatOf(context.model.styleSheet, style);
  const shown = formatKindOf(formatCode) === "percent" ? result * 100 : result;
  const hasDecimals = Math.abs(shown - Math.round(shown)) >= 0.005;
  return hasDecimals && isWhole(formatCode)
    ? applyNumberFormatCode(context, style, setNumberFormatDecimals(formatCode, 2))
    : style;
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
