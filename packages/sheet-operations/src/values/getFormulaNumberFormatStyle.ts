import type { FormulaReference } from "@zorvy/formulas";
import type { SpreadsheetModel } from "@zorvy/workbook";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { applyNumberFormatCode } from "../formats/setNumberFormat.ts";
import { cellsOfReference } from "../references/cellsOfReference.ts";
import { cellFormatAt, cellFormatOf } from "../styles/cellFormat.ts";
import { GENERAL } from "../styles/numberFormats.ts";
import { resultFormatCode } from "./resultFormatCode.ts";

/** The style for a cell that gets a formula. Unless it has a number format, it takes one that suits what it calculates. */
export function getFormulaNumberFormatStyle(
  context: InstructionContext,
  sheet: number,
  formula: string,
  style: number,
): number {
  const { model } = context;
  if (cellFormatOf(model.styleSheet, style).formatCode !== GENERAL) return style;
  const code = resultFormatCode(formula, (reference) => {
    const own = formatCodeAt(model, sheet, reference);
    // In the format for texts, the formula would turn into one when it is next edited.
    return own === GENERAL || own === "@" ? undefined : own;
  });
  return code ? applyNumberFormatCode(context, style, code) : style;
}

/** Of the first cell that a reference means. */
function formatCodeAt(model: SpreadsheetModel, ownSheet: number, reference: FormulaReference): string | undefined {
  const cells = cellsOfReference(model, ownSheet, reference);
  return cells && cellFormatAt(model, [cells[0], Math.max(cells[1], 0), Math.max(cells[2], 0)]).formatCode;
}
