import { type FormulaReference, formatKindOf } from "@zorvy/formulas";
import type { CellPath } from "@zorvy/ranges";
import type { SpreadsheetModel } from "@zorvy/workbook";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { applyNumberFormatCode } from "../formats/setNumberFormat.ts";
import { cellsOfReference } from "../references/cellsOfReference.ts";
import { cellFormatAt, cellFormatOf, styleAt } from "../styles/cellFormat.ts";
import { GENERAL, setNumberFormatDecimals } from "../styles/numberFormats.ts";
import { resultFormatCode } from "./resultFormatCode.ts";

/** One of the columns that a formula fills. */
interface FilledColumn {
  readonly index: number;
  readonly count: number;
}

/**
 * Returns the style for a cell that gets a formula or a value of an array. If the cell has no number format, it gets
 * one that suits the result.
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
    // With the text format, the formula would become text when it is edited next time.
    return own === GENERAL || own === "@" ? undefined : own;
  });
  return code ? applyNumberFormatCode(context, style, code) : style;
}

/** Whether a number format shows numbers, currencies or percentages without decimals. */
export function isFormatWithoutDecimals(code: string): boolean {
  return /^(number|currency|percent)$/.test(formatKindOf(code)) && setNumberFormatDecimals(code, 0) === code;
}

/**
 * Returns the style of a cell after its formula was calculated. If the formula has taken a number format without
 * decimals from other cells, the format gets decimals as soon as a result has any. Number formats from files don't
 * change.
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
  return hasDecimals && isFormatWithoutDecimals(formatCode)
    ? applyNumberFormatCode(context, style, setNumberFormatDecimals(formatCode, 2))
    : style;
}

/**
 * Returns the number format of the first cell of a reference. If the reference has as many columns as the formula
 * fills, this is the cell in the matching column.
 */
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
