import { quoteSheetName } from "@zorvy/formulas";
import { type RangePath, rangeOf, toA1Text } from "@zorvy/ranges";
import { findRange } from "../selection/goToRange.ts";
import { sheetsStore } from "../sheets/SheetsStore.ts";

/** Not those in the name of a sheet. */
const SEPARATORS = /;(?=(?:[^']*'[^']*')*[^']*$)/;

/**
 * Ranges as a user reads and types them: "A1:B4; Report!C2". Those of the sheet that they are read on go without its
 * name.
 */
export function rangesText(paths: readonly RangePath[], home = sheetsStore.activeSheetIndex): string {
  return paths
    .map((path) => {
      const name = path[0] === home ? undefined : sheetsStore.sheets[path[0]]?.name;
      return (name === undefined ? "" : `${quoteSheetName(name)}!`) + toA1Text(rangeOf(path));
    })
    .join("; ");
}

/** The ranges that a text names, by address or by a defined name. Nothing if one of them is no range. */
export function readRanges(text: string, home: number): readonly RangePath[] | undefined {
  if (!text.trim()) return [];
  const paths = text.split(SEPARATORS).map((part) => findRange(part.trim(), home));
  return paths.every((path) => path !== undefined) ? paths : undefined;
}
