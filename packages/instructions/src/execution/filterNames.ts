import { absoluteReferenceText } from "@zorvy/formulas";
import { fromA1Text, limitRangeToGrid } from "@zorvy/ranges";
import type { SpreadsheetModel } from "@zorvy/workbook";

/** The hidden name by which other programs know the range of a sheet's filter. */
export const FILTER_NAME = "_xlnm._FilterDatabase";

/** What the hidden name of a sheet's filter says. Nothing without a filter. */
export function filterReference({ workbook, worksheet }: SpreadsheetModel, sheet: number): string | undefined {
  const range = fromA1Text(worksheet[sheet]?.autoFilter.ref ?? "");
  return range && absoluteReferenceText(workbook.sheets.sheet[sheet]!.name!, limitRangeToGrid(range));
}
