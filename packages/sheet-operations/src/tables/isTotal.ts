import { extractFormulaPaths } from "@zorvy/formulas";
import { formulaTextAt } from "@zorvy/instructions";
import type { CellPath } from "@zorvy/ranges";
import type { SpreadsheetModel } from "@zorvy/workbook";
import { cellsOfReference } from "../references/cellsOfReference.ts";

/** Who looks something up among the entries above adds another one. */
export const LOOKUP = /(LOOKUP|MATCH|INDEX)\(/;

/**
 * Whether a cell sums up rows above it or the like. It may read a whole column of a list, and so itself as long as it
 * belongs to that.
 */
export function isTotal(model: SpreadsheetModel, [sheet, row, col]: CellPath): boolean {
  const text = formulaTextAt(model.worksheet[sheet]!.sheetData, row, col) ?? "";
  if (!text.includes("(") || LOOKUP.test(text)) return false;
  return extractFormulaPaths(text).some((reference) => {
    // Such a part of a table is its headers, or the cells beside the formula.
    const cells = text.slice(reference.start, reference.end).includes("#")
      ? undefined
      : cellsOfReference(model, sheet, reference);
    if (cells?.[0] !== sheet) return false;
    const [, top, left, bottom, right] = cells;
    return top < row && left <= col && col <= right && (top < bottom || reference.kind !== "range");
  });
}
