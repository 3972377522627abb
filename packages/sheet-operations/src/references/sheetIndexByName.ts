import { isSameName } from "@zorvy/formulas";
import type { SpreadsheetModel } from "@zorvy/workbook";

/** The index of the sheet with a name in any case. */
export function sheetIndexByName({ workbook }: SpreadsheetModel, name: string): number | undefined {
  const index = workbook.sheets.sheet.findIndex((entry) => isSameName(entry.name, name));
  return index < 0 ? undefined : index;
}
