import { absoluteReferenceText } from "@zorvy/formulas";
import { fromA1Text, limitRangeToGrid } from "@zorvy/ranges";
import type { SpreadsheetModel } from "@zorvy/workbook";

/** The hidden name in which other programs store the range of a sheet's filter. */
export const FILTER_NAME = "_xlnm._FilterDatabase";

/** Returns the reference that `FILTER_NAME` must have on a sheet, or `undefined` if the sheet has no filter. */
export function filterReference({ workbook, worksheet }: SpreadsheetModel, sheet: number): string | undefined {
  const range = fromA1Text(worksheet[sheet]?.autoFilter.ref ?? "");
  return range && absoluteReferenceText(workbook.sheets.sheet[sheet]!.name!, limitRangeToGrid(range));
}
