import { isSameName } from "@zorvy/formulas";
import type { SpreadsheetModel } from "@zorvy/workbook";

/** Returns the index of a sheet by its name, ignoring case. */
export function sheetIndexByName({ workbook }: SpreadsheetModel, name: string): number | undefined {
  const index = workbook.sheets.sheet.findIndex((entry) => isSameName(entry.name, name));
  return index < 0 ? undefined : index;
}
