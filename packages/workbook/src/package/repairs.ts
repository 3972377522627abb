import type { OOJSON } from "@zorvy/ooxml-transformer";
import { MAX_COLUMNS, WHOLE_SHEET } from "@zorvy/ranges";
import { clamp } from "@zorvy/utils";
import { CellStore } from "../cells/CellStore.ts";
import { CellKind, type Cells } from "../model/Cells.ts";
import type { ColumnNode, StyleSheetNode, WorksheetNode, XfNode } from "../model/PartNode.ts";
import { StringList } from "../model/StringList.ts";
import { createFromObject } from "../nodes/createFromObject.ts";
import type { AnyNode } from "../nodes/NodePlan.ts";

/** Leaves space for a number within the 31 characters of a sheet's name. */
const MAX_STEM_LENGTH = 24;
/** Larger gaps are ignored, because typing can't add this many strings. */
const MAX_MISSING_STRINGS = 100_000;

/** Gives each sheet a unique name and id, which formulas and edits need to distinguish them. */
export function repairSheetEntries(entries: readonly OOJSON[]): void {
  const nameOf = ({ name = "" }: OOJSON) => String(name).toLowerCase();
  const idOf = ({ sheetId }: OOJSON) => (/^\d{1,10}$/.test(String(sheetId)) ? Number(sheetId) : undefined);
  const [allNames, allIds] = [new Set(entries.map(nameOf)), new Set(entries.map(idOf))];
  const [names, ids] = [new Set([""]), new Set<number | undefined>([undefined])];
  let [number, freeId] = [1, 1];
  for (const entry of entries) {
    if (names.has(nameOf(entry))) {
      const stem = [...String(entry.name ?? "")].slice(0, MAX_STEM_LENGTH).join("");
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

/**
 * Returns the workbook with at least one view, in which edits store the active sheet. If an edit had to add the view,
 * undoing it would also remove later changes of the view.
 */
export function addMissingView(workbook: AnyNode): AnyNode {
  if (workbook.bookViews?.workbookView.length) return workbook;
  return { ...workbook, bookViews: createFromObject("s:CT_BookViews", { ...workbook.bookViews, workbookView: [{}] }) };
}

/** Returns the column records as edits need them: within the sheet, sorted, and without overlaps. */
export function repairColumns(columns: readonly ColumnNode[]): ColumnNode[] {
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

/**
 * Adds empty strings for indexes that cells use but the file lacks. Otherwise, these cells would show the next typed
 * text.
 */
export function addMissingStrings(strings: StringList, sheets: readonly (WorksheetNode | undefined)[]): StringList {
  const missing = sheets.map((sheet) => (sheet?.sheetData.highestString ?? -1) + 1 - strings.length);
  const count = Math.max(0, ...missing.filter((count) => count <= MAX_MISSING_STRINGS));
  return count ? StringList.of([...strings, ...Array<string>(count).fill("")]) : strings;
}

const FIRST_CUSTOM_FORMAT = 164;

/** Replaces invalid indexes in the styles. Otherwise, the next new font or format would appear there. */
export function repairStyles(styles: StyleSheetNode): StyleSheetNode {
  const { fonts, fills, borders, numFmts, cellStyleXfs, cellXfs } = styles;
  const formats = new Set(numFmts.numFmt.map(({ numFmtId }) => numFmtId));
  const isKnown: Readonly<Record<string, (id: number) => boolean>> = {
    fontId: (id) => id < fonts.font.length,
    fillId: (id) => id < fills.fill.length,
    borderId: (id) => id < borders.border.length,
    numFmtId: (id) => id < FIRST_CUSTOM_FORMAT || formats.has(id),
  };
  const lostIn = (xf: XfNode) =>
    Object.keys(isKnown).filter((name) => {
      const id = xf[name as keyof XfNode] as number | undefined;
      return id && !isKnown[name]!(id);
    });
  const lists = [cellStyleXfs, cellXfs] as const;
  if (!lists.some(({ xf }) => xf.some((format) => lostIn(format).length))) return styles;
  const [own, cells] = lists.map((list) => ({
    ...list,
    xf: list.xf.map((xf) => ({ ...xf, ...Object.fromEntries(lostIn(xf).map((name) => [name, 0])) })),
  }));
  return { ...styles, cellStyleXfs: own!, cellXfs: cells! };
}

/** Adds a first format and border if they are missing, because cells without a format use them. */
export function addMissingFormat(styles: StyleSheetNode): StyleSheetNode {
  const { borders, cellXfs } = styles;
  return {
    ...styles,
    ...(!borders.border.length && { borders: { ...borders, border: [createFromObject("s:CT_Border")] } }),
    ...(!cellXfs.xf.length && { cellXfs: { ...cellXfs, xf: [createFromObject("s:CT_Xf")] } }),
  };
}

/** In percent. */
const [MIN_PAGE_SCALE, MAX_PAGE_SCALE] = [10, 400];

/**
 * Returns a sheet with a valid page scale. Some programs write 0 for a missing scale, and others refuse such a file.
 */
export function repairPageScale(sheet: WorksheetNode): WorksheetNode {
  const { pageSetup } = sheet;
  const scale = pageSetup?.scale ?? 100;
  const possible = clamp(scale || 100, MIN_PAGE_SCALE, MAX_PAGE_SCALE);
  return possible === scale ? sheet : { ...sheet, pageSetup: { ...pageSetup!, scale: possible } };
}

/** Returns a sheet without references to missing formats, and without shared formulas whose first cell is missing. */
export function repairSheet(sheet: WorksheetNode, formatCount: number): WorksheetNode {
  const isLost = (style: number | undefined) => style !== undefined && style >= formatCount;
  const sheetData = withKnownFormulas(withKnownFormats(sheet.sheetData, isLost));
  const { cols } = sheet;
  if (sheetData === sheet.sheetData && !cols.col.some(({ style }) => isLost(style))) return sheet;
  const col = cols.col.map((column) => (isLost(column.style) ? { ...column, style: 0 } : column));
  return { ...sheet, cols: { ...cols, col }, sheetData };
}

/**
 * Adds missing numbers to the series of a chart that was just read. Edits refer to a series by its `idx`, and other
 * programs refuse a chart without these numbers.
 */
export function addSeriesNumbers(plotArea: AnyNode): void {
  const series: AnyNode[] = Object.values(plotArea).flatMap((held) =>
    Array.isArray(held) ? held.flatMap(({ ser }) => ser ?? []) : [],
  );
  for (const field of ["idx", "order"]) {
    const taken = new Set(series.map((one) => one[field]?.val));
    let free = 0;
    for (const one of series) {
      if (one[field]?.val !== undefined) continue;
      while (taken.has(free)) free++;
      one[field] = createFromObject("c:CT_UnsignedInt", { val: free++ });
    }
  }
}

const DAY = 86_400_000;

/** Converts ISO dates, which strict files contain, to numbers, because other programs treat ISO dates differently. */
export function convertIsoDates(cells: CellStore, date1904: boolean): CellStore {
  cells.walk(WHOLE_SHEET, (row, col) => {
    if (cells.kindAt(row, col) !== CellKind.Date) return;
    const text = cells.textAt(row, col)!.replace(/Z$/, "");
    const time = Date.parse(text.includes("T") ? `${text}Z` : text);
    const days = (time - Date.UTC(date1904 ? 1904 : 1899, date1904 ? 0 : 11, date1904 ? 1 : 30)) / DAY;
    if (Number.isNaN(days)) return;
    // Spreadsheets have a 29 February in 1900.
    const number = !date1904 && days < 61 ? days - 1 : days;
    cells.setCell(row, col, { ...cells.cell(row, col), t: undefined, v: { v_: `${number}` } });
  });
  return cells;
}

function withKnownFormats(cells: Cells, isLost: (style: number | undefined) => boolean): Cells {
  if (!isLost(cells.highestStyle)) return cells;
  const repaired = CellStore.fork(cells);
  cells.walk(WHOLE_SHEET, (row, col) => {
    if (isLost(cells.styleAt(row, col))) repaired.setStyle(row, col, 0);
  });
  cells.walkRows(0, -1, (row, properties) => {
    if (isLost(properties.s)) repaired.setRowProperties(row, { ...properties, s: 0 });
  });
  return repaired;
}

function withKnownFormulas(cells: Cells): Cells {
  const [known, named] = [new Set<number | undefined>(), new Set<number | undefined>()];
  cells.walkFormulas((_, __, { t, si, v_ }) => void (t === "shared" && (v_ ? known : named).add(si)));
  if ([...named].every((si) => known.has(si))) return cells;
  const repaired = CellStore.fork(cells);
  cells.walkFormulas((row, col, { t, si, v_ }) => {
    if (t === "shared" && !v_ && !known.has(si)) repaired.setFormula(row, col, undefined);
  });
  return repaired;
}
