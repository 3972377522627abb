import { isSameName } from "@zorvy/formulas";
import { SHEET_NAME_LENGTH } from "@zorvy/instructions";
import type { SpreadsheetModel } from "@zorvy/workbook";
import { sheetIndexByName } from "../references/sheetIndexByName.ts";

/** Why a sheet can't have a name, if it can't. Other programs refuse a file with such a one. */
export function sheetNameRefusal(model: SpreadsheetModel, name: string, sheet?: number) {
  if (!name.trim()) return "no-name";
  if (/[\\/?*[\]:\x00-\x1f]|^'|'$/.test(name)) return "restricted-symbols";
  if (name.length > SHEET_NAME_LENGTH) return "name-too-long";
  if (isSameName(name, "History")) return "reserved-name";
  return [undefined, sheet].includes(sheetIndexByName(model, name)) ? undefined : "same-name";
}
