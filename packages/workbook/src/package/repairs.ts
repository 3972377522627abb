import type { OOJSON } from "@zorvy/ooxml-transformer";
import { MAX_COLUMNS } from "@zorvy/ranges";
import type { ColumnNode, WorksheetNode } from "../nodes/PartNode.ts";
import type { SharedString } from "../strings/sharedStrings.ts";

/** What leaves room for a number in the 31 characters of a sheet's name. */
const LONGEST_STEM = 24;
/** An index that lies further past the strings is one that typing doesn't reach. */
const MOST_MISSING_STRINGS = 100_000;

/** Gives each sheet a name and an id of its own, without which formulas and edits can't tell sheets apart. */
export function repairSheetEntries(entries: readonly OOJSON[]): void {
  const nameOf = ({ name = "" }: OOJSON) => String(name).toLowerCase();
  const idOf = ({ sheetId }: OOJSON) => (/^\d{1,10}$/.test(String(sheetId)) ? Number(sheetId) : undefined);
  const [allNames, allIds] = [new Set(entries.map(nameOf)), new Set(entries.map(idOf))];
  const [names, ids] = [new Set([""]), new Set<number | undefined>([undefined])];
  let [number, freeId] = [1, 1];
  for (const entry of entries) {
    if (names.has(nameOf(entry))) {
      const stem = [...String(entry.name ?? "")].slice(0, LONGEST_STEM).join("");
      do entry.name = `${stem} (${++number})`.trimStart();
      while (allNames.has(nameOf(entry)));
    }
    if (ids.has(idOf(entry))) {
      while (allIds.has(freeId)) freeId++;
      entry.sheetId = String(freeId++);
    }
    names.add(nameOf(entry));
    ids.add(idOf(entry));
  }
}

/** The records of columns as edits need them: on the sheet, in order, and none over another. */
export function repairedColumns(columns: readonly ColumnNode[]): ColumnNode[] {
  let end = 0;
  return columns
    .filter(({ min }) => Number.isInteger(min))
    .sort((a, b) => a.min! - b.min!)
    .flatMap((column) => {
      const min = Math.max(column.min!, end + 1);
      const max = Math.min(Math.floor(column.max ?? column.min!), MAX_COLUMNS);
      if (!(min <= max)) return [];
      end = max;
      return { ...column, min, max };
    });
}

/** The strings with empty ones for those that cells name and the file lacks. Else those cells would show what is typed next. */
export function withMissingStrings(
  strings: readonly SharedString[],
  sheets: readonly (WorksheetNode | undefined)[],
): readonly SharedString[] {
  const missing = sheets.map((sheet) => (sheet?.sheetData.highestString ?? -1) + 1 - strings.length);
  const count = Math.max(0, ...missing.filter((count) => count <= MOST_MISSING_STRINGS));
  return count ? strings.concat(Array<string>(count).fill("")) : strings;
}
