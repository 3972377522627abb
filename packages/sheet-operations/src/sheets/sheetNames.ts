import { isSameName } from "@zorvy/formulas";
import { nameOfCopy, SHEET_NAME_LENGTH } from "@zorvy/instructions";
import type { SpreadsheetModel } from "@zorvy/workbook";
import { sheetIndexByName } from "../references/sheetIndexByName.ts";

const withoutRestrictedSymbols = (name: string) => name.replace(/[\\/?*[\]:\x00-\x1f]/g, "").replace(/^'+|'+$/g, "");

/**
 * Returns the reason why a sheet can't have a name, or `undefined` if it can. Other programs don't open a file with
 * such names.
 */
export function sheetNameRefusal(model: SpreadsheetModel, name: string, sheet?: number) {
  if (!name.trim()) return "no-name";
  if (withoutRestrictedSymbols(name) !== name) return "restricted-symbols";
  if (name.length > SHEET_NAME_LENGTH) return "name-too-long";
  if (isSameName(name, "History")) return "reserved-name";
  return [undefined, sheet].includes(sheetIndexByName(model, name)) ? undefined : "same-name";
}

/** The name that a sheet gets for typed text. */
export interface UsableSheetName {
  /** Empty if the typed text contains no valid characters. */
  readonly name: string;
  /** Whether invalid characters were removed. */
  readonly hasRestrictedSymbols: boolean;
  /** The typed name if another sheet has it. Then `name` has a number. */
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
