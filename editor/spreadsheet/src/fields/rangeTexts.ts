import { quoteSheetName } from "@zorvy/formulas";
import { type RangePath, rangeOf, toA1Text } from "@zorvy/ranges";
import { findRange } from "../selection/goToRange.ts";
import { sheetsStore } from "../sheets/SheetsStore.ts";

/** Semicolons outside of quoted sheet names. */
const SEPARATORS = /;(?=(?:[^']*'[^']*')*[^']*$)/;

/** Formats ranges as the user types them: "A1:B4; Report!C2". Ranges on the sheet `home` have no sheet name. */
export function formatRanges(paths: readonly RangePath[], home = sheetsStore.activeSheetIndex): string {
  return paths
    .map((path) => {
      const name = path[0] === home ? undefined : sheetsStore.sheets[path[0]]?.name;
      return (name === undefined ? "" : `${quoteSheetName(name)}!`) + toA1Text(rangeOf(path));
    })
    .join("; ");
}

/** Parses ranges from addresses or defined names. Returns `undefined` if any of them is invalid. */
export function parseRanges(text: string, home: number): readonly RangePath[] | undefined {
  if (!text.trim()) return [];
  const paths = text.split(SEPARATORS).map((part) => findRange(part.trim(), home));
  return paths.every((path) => path !== undefined) ? paths : undefined;
}
