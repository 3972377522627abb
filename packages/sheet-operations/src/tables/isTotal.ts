import { extractFormulaPaths } from "@zorvy/formulas";
import { formulaTextAt } from "@zorvy/instructions";
import type { CellPath } from "@zorvy/ranges";
import type { SpreadsheetModel } from "@zorvy/workbook";
import { cellsOfReference } from "../references/cellsOfReference.ts";

/** A formula that looks something up in the rows above it is an entry and not a total. */
export const LOOKUP_FUNCTIONS = /(LOOKUP|MATCH|INDEX)\(/;

/**
 * Whether a cell has a formula that reads the cells above, like a sum. If the cell belongs to a list, the formula may
 * read the whole column including the cell itself.
 */
export function isTotal(model: SpreadsheetModel, [sheet, row, col]: CellPath): boolean {
  const text = formulaTextAt(model.worksheet[sheet]!.sheetData, row, col) ?? "";
  if (!text.includes("(") || LOOKUP_FUNCTIONS.test(text)) return false;
  return extractFormulaPaths(text).some((reference) => {
    // A table reference with "#" means the headers or the cells in the row of the formula.
    const cells = text.slice(reference.start, reference.end).includes("#")
      ? undefined
      : cellsOfReference(model, sheet, reference);
    if (cells?.[0] !== sheet) return false;
    const [, top, left, bottom, right] = cells;
    return top < row && left <= col && col <= right && (top < bottom || reference.kind !== "range");
  });
}
