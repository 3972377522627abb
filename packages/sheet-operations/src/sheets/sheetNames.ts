import { isSameName } from "@zorvy/formulas";
import { nameOfCopy, SHEET_NAME_LENGTH } from "@zorvy/instructions";
import type { SpreadsheetModel } from "@zorvy/workbook";
import { sheetIndexByName } from "../references/sheetIndexByName.ts";

const withoutRestrictedSymbols = (name: string) => name.replace(/[\\/?*[\]:\x00-\x1f]/g, "").replace(/^'+|'+$/g, "");

/** Why a sheet can't have a name, if it can't. Other programs refuse a file with such a one. */
export function sheetNameRefusal(model: SpreadsheetModel, name: string, sheet?: number) {
  if (!name.trim()) return "no-name";
  if (withoutRestrictedSymbols(name) !== name) return "restricted-symbols";
  if (name.length > SHEET_NAME_LENGTH) return "name-too-long";
  if (isSameName(name, "History")) return "reserved-name";
  return [undefined, sheet].includes(sheetIndexByName(model, name)) ? undefined : "same-name";
}

/** What a sheet can be called when its user has typed a name. */
export interface UsableSheetName {
  /** Empty if nothing is left of what was typed. */
  readonly name: string;
  /** Some of its signs can't stand in a name, and are left out. */
  readonly hasRestrictedSymbols: boolean;
  /** The name that was meant is taken, and this one has a number. */
  readonly taken?: string;
}

export function usableSheetName(model: SpreadsheetModel, typed: string, sheet: number): UsableSheetName {
  const left = withoutRestrictedSymbols(typed);
  const hasRestrictedSymbols = left !== typed;
  if (!left.trim()) return { name: "", hasRestrictedSymbols };
  if (!sheetNameRefusal(model, left, sheet)) return { name: left, hasRestrictedSymbols };
  const names = model.workbook.sheets.sheet.map(({ name }) => name);
  return { name: nameOfCopy(left, names), hasRestrictedSymbols, taken: left };
}
