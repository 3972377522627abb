import { isSameName } from "@zorvy/formulas";

/** A sheet's name has no more characters. */
export const SHEET_NAME_LENGTH = 31;

/** "Plan (2)" for a copy of "Plan", and "Plan (3)" for the next or for a copy of that. */
export function nameOfCopy(name: string, names: readonly (string | undefined)[]): string {
  const stem = name.replace(/ \(\d+\)$/, "");
  for (let number = 2; ; number++) {
    const ending = ` (${number})`;
    const copy = stem.slice(0, SHEET_NAME_LENGTH - ending.length).replace(/[\ud800-\udbff]$/, "") + ending;
    if (!isTaken(copy, names)) return copy;
  }
}

export function isTaken(name: string, names: readonly (string | undefined)[]): boolean {
  return names.some((other) => isSameName(other, name));
}
