import type { OOJSON } from "@zorvy/ooxml-transformer";
import { MAX_COLUMNS, WHOLE_SHEET } from "@zorvy/ranges";
import { CellStore } from "../cells/CellStore.ts";
import type { Cells } from "../cells/Cells.ts";
import { createFromObject } from "../nodes/createFromObject.ts";
import type { ColumnNode, StyleSheetNode, WorksheetNode, XfNode } from "../nodes/PartNode.ts";
import { StringList } from "../strings/StringList.ts";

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
export function withMissingStrings(strings: StringList, sheets: readonly (WorksheetNode | undefined)[]): StringList {
  const missing = sheets.map((sheet) => (sheet?.sheetData.highestString ?? -1) + 1 - strings.length);
  const count = Math.max(0, ...missing.filter((count) => count <= MOST_MISSING_STRINGS));
  return count ? StringList.of([...strings, ...Array<string>(count).fill("")]) : strings;
}

const FIRST_CUSTOM_FORMAT = 164;

/**
 * The styles without indexes that lead past a list. Else the next font or format that is added would show up there. Cells without
 * a format have the first one, so there has to be one.
 */
export function repairedStyles(styles: StyleSheetNode): StyleSheetNode {
  const { fonts, fills, numFmts, cellStyleXfs } = styles;
  const borders = { ...styles.borders, border: atLeastOne(styles.borders.border, createFromObject("s:CT_Border")) };
  const cellXfs = { ...styles.cellXfs, xf: atLeastOne(styles.cellXfs.xf, createFromObject("s:CT_Xf")) };
  const formats = new Set(numFmts.numFmt.map(({ numFmtId }) => numFmtId));
  const isKnown: Readonly<Record<string, (id: number) => boolean>> = {
    fontId: (id) => id < fonts.font.length,
    fillId: (id) => id < fills.fill.length,
    borderId: (id) => id < borders.border.length,
    numFmtId: (id) => id < FIRST_CUSTOM_FORMAT || formats.has(id),
  };
  const repaired = (xf: XfNode): XfNode => {
    const lost = Object.keys(isKnown).filter((name) => {
      const id = xf[name as keyof XfNode] as number | undefined;
      return id && !isKnown[name]!(id);
    });
    return lost.length ? { ...xf, ...Object.fromEntries(lost.map((name) => [name, 0])) } : xf;
  };
  return {
    ...styles,
    borders,
    cellStyleXfs: { ...cellStyleXfs, xf: cellStyleXfs.xf.map(repaired) },
    cellXfs: { ...cellXfs, xf: cellXfs.xf.map(repaired) },
  };
}

function atLeastOne<Item>(list: readonly Item[], first: Item): readonly Item[] {
  return list.length ? list : [first];
}

/** A sheet without formats that the styles lack, for the same reason. */
export function withKnownFormats(sheet: WorksheetNode, count: number): WorksheetNode {
  const { cols, sheetData } = sheet;
  const isLost = (style: number | undefined) => style !== undefined && style >= count;
  const col = cols.col.map((column) => (isLost(column.style) ? { ...column, style: 0 } : column));
  if (!isLost(sheetData.highestStyle)) return { ...sheet, cols: { ...cols, col } };
  const cells = CellStore.fork(sheetData);
  sheetData.walk(WHOLE_SHEET, (row, col) => {
    if (isLost(sheetData.styleAt(row, col))) cells.setStyle(row, col, 0);
  });
  sheetData.walkRows(0, -1, (row, properties) => {
    if (isLost(properties.s)) cells.setRowProperties(row, { ...properties, s: 0 });
  });
  return { ...sheet, cols: { ...cols, col }, sheetData: cells };
}

/** The cells without formulas that are shared with a first cell that isn't there. They keep their values. */
export function withKnownFormulas(cells: Cells): Cells {
  const [known, named] = [new Set<number | undefined>(), new Set<number | undefined>()];
  cells.walkFormulas((_, __, { t, si, v_ }) => void (t === "shared" && (v_ ? known : named).add(si)));
  if ([...named].every((si) => known.has(si))) return cells;
  const repaired = CellStore.fork(cells);
  cells.walkFormulas((row, col, { t, si, v_ }) => {
    if (t === "shared" && !v_ && !known.has(si)) repaired.setFormula(row, col, undefined);
  });
  return repaired;
}
