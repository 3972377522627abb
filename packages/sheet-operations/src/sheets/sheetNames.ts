import { isSameName } from "@zorvy/formulas";
import type { SpreadsheetModel } from "@zorvy/workbook";
import { sheetIndexByName } from "../references/sheetIndexByName.ts";

const MOST_CHARACTERS = 31;

/** Why a sheet can't have a name, if it can't. Other programs refuse a file with such a one. */
export function sheetNameRefusal(model: SpreadsheetModel, name: string, sheet?: number) {
  if (!name.trim()) return "no-name";
  if (/[\\/?*[\]:\x00-\x1f]|^'|'$/.test(name)) return "restricted-symbols";
  if (name.length > MOST_CHARACTERS) return "name-too-long";
  if (isSameName(name, "History")) return "reserved-name";
  return [undefined, sheet].includes(sheetIndexByName(model, name)) ? undefined : "same-name";
}

/** "Plan (2)" for a copy of "Plan", and "Plan (3)" for the next or for a copy of that. */
export function nameOfCopy(model: SpreadsheetModel, name: string): string {
  const stem = name.replace(/ \(\d+\)$/, "");
  for (let number = 2; ; number++) {
    const ending = ` (${number})`;
    const copy = stem.slice(0, MOST_CHARACTERS - ending.length).replace(/[\ud800-\udbff]$/, "") + ending;
    if (sheetIndexByName(model, copy) === undefined) return copy;
  }
}
