import { isSameName } from "@zorvy/formulas";

/** The maximum length of a sheet's name. */
export const SHEET_NAME_LENGTH = 31;

/**
 * Returns the name for a copy of a sheet: "Plan (2)" for the first copy of "Plan", and "Plan (3)" for the next one or
 * for a copy of "Plan (2)".
 */
export function nameOfCopy(name: string, names: readonly (string | undefined)[]): string {
  const stem = name.replace(/ \(\d+\)$/, "");
  for (let number = 2; ; number++) {
    const ending = ` (${number})`;
    const copy = stem.slice(0, SHEET_NAME_LENGTH - ending.length).replace(/[\ud800-\udbff]$/, "") + ending;
    if (!isSheetNameTaken(copy, names)) return copy;
  }
}

export function isSheetNameTaken(name: string, names: readonly (string | undefined)[]): boolean {
  return names.some((other) => isSameName(other, name));
}
