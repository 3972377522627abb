import { extractFormulaPaths, type FormulaReference } from "@zorvy/formulas";
import type { SpreadsheetModel } from "@zorvy/workbook";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { applyNumberFormatCode } from "../formats/setNumberFormat.ts";
import { cellsOfReference } from "../references/cellsOfReference.ts";
import { cellFormatAt, cellFormatOf } from "../styles/cellFormat.ts";
import { builtInNumberFormats, GENERAL } from "../styles/numberFormats.ts";

/** Formulas that begin with these functions have this format, whatever they read: a count of dates is no date. */
const impliedFormats: readonly (readonly [functions: RegExp, numFmtId: number])[] = [
  [/^(TODAY|DATE)\(/, 14],
  [/^TIME\(/, 21],
  [/^NOW\(/, 22],
  [
    /^(COUNT\w*|ROWS?|COLUMNS?|LEN|MATCH|RANK|YEAR(FRAC)?|MONTH|DAYS?|WEEK\w+|HOUR|MINUTE|SECOND|DATEDIF|NETWORKDAYS)\(/,
    0,
  ],
];

/** The style for a cell that gets a formula. Unless it has a number format, it takes that of the first operand with one. */
export function getFormulaNumberFormatStyle(
  context: InstructionContext,
  sheet: number,
  formula: string,
  style: number,
): number {
  const { model } = context;
  if (cellFormatOf(model.styleSheet, style).formatCode !== GENERAL) return style;
  const implied = impliedFormats.find(([functions]) => functions.test(formula));
  const codes = implied
    ? [builtInNumberFormats[implied[1]]]
    : extractFormulaPaths(formula).map((reference) => formatCodeAt(model, sheet, reference));
  // In the format for texts, the formula would turn into one when it is next edited.
  const code = codes.find((code) => code && code !== GENERAL && code !== "@");
  return code ? applyNumberFormatCode(context, style, code) : style;
}

/** Of the first cell that a reference means. */
function formatCodeAt(model: SpreadsheetModel, ownSheet: number, reference: FormulaReference): string | undefined {
  const cells = cellsOfReference(model, ownSheet, reference);
  return cells && cellFormatAt(model, [cells[0], Math.max(cells[1], 0), Math.max(cells[2], 0)]).formatCode;
}
