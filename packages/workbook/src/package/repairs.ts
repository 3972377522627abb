import type { OOJSON } from "@zorvy/ooxml-transformer";
import { MAX_COLUMNS, WHOLE_SHEET } from "@zorvy/ranges";
import { clamp } from "@zorvy/utils";
import { CellStore } from "../cells/CellStore.ts";
import { CellKind, type Cells } from "../model/Cells.ts";
import type { ColumnNode, StyleSheetNode, WorksheetNode, XfNode } from "../model/PartNode.ts";
import { StringList } from "../model/StringList.ts";
import { createFromObject } from "../nodes/createFromObject.ts";
import type { AnyNode } from "../nodes/NodePlan.ts";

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

/**
 * The workbook with a view. Edits note there which sheet it opens on. If one of them had to make it first, undoing that
 * would take away what was noted since.
 */
export function withView(workbook: AnyNode): AnyNode {
  if (workbook.bookViews?.workbookView.length) return workbook;
  return { ...workbook, bookViews: createFromObject("s:CT_BookViews", { ...workbook.bookViews, workbookView: [{}] }) };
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

/**
 * The strings with empty ones for those that cells name and the file lacks. Else those cells would show what is typed
 * next.
 */
export function withMissingStrings(strings: StringList, sheets: readonly (WorksheetNode | undefined)[]): StringList {
  const missing = sheets.map((sheet) => (sheet?.sheetData.highestString ?? -1) + 1 - strings.length);
  const count = Math.max(0, ...missing.filter((count) => count <= MOST_MISSING_STRINGS));
  return count ? StringList.of([...strings, ...Array<string>(count).fill("")]) : strings;
}

const FIRST_CUSTOM_FORMAT = 164;

/** The styles without indexes that lead past a list. Else the next font or format that is added would show up there. */
export function repairedStyles(styles: StyleSheetNode): StyleSheetNode {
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

/** Cells without a format have the first one, and that the first border, so there has to be one of each. */
export function withFirstFormat(styles: StyleSheetNode): StyleSheetNode {
  const { borders, cellXfs } = styles;
  return {
    ...styles,
    ...(!borders.border.length && { borders: { ...borders, border: [createFromObject("s:CT_Border")] } }),
    ...(!cellXfs.xf.length && { cellXfs: { ...cellXfs, xf: [createFromObject("s:CT_Xf")] } }),
  };
}

/** In percent. */
const [LEAST_PAGE_SCALE, MOST_PAGE_SCALE] = [10, 400];

/** A sheet with a scale at which it can be printed. Some programs write 0 for none, and others refuse such a file. */
export function withPageScale(sheet: WorksheetNode): WorksheetNode {
  const { pageSetup } = sheet;
  const scale = pageSetup?.scale ?? 100;
  const possible = clamp(scale || 100, LEAST_PAGE_SCALE, MOST_PAGE_SCALE);
  return possible === scale ? sheet : { ...sheet, pageSetup: { ...pageSetup!, scale: possible } };
}

/** A sheet without formats that the styles lack, and without formulas that are shared with a cell that isn't there. */
export function repairedSheet(sheet: WorksheetNode, formatCount: number): WorksheetNode {
  const isLost = (style: number | undefined) => style !== undefined && style >= formatCount;
  const sheetData = withKnownFormulas(withKnownFormats(sheet.sheetData, isLost));
  const { cols } = sheet;
  if (sheetData === sheet.sheetData && !cols.col.some(({ style }) => isLost(style))) return sheet;
  const col = cols.col.map((column) => (isLost(column.style) ? { ...column, style: 0 } : column));
  return { ...sheet, cols: { ...cols, col }, sheetData };
}

/**
 * Gives the series of a chart that was just read the numbers that they lack. Edits find a series by its `idx`, and
 * other programs refuse a chart that is written without one.
 */
export function numberSeries(plotArea: AnyNode): void {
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

/**
 * The cells with numbers for dates that are written out, as strict files have them. Other programs read those in their
 * own ways.
 */
export function withNumbersForDates(cells: CellStore, date1904: boolean): CellStore {
  cells.walk(WHOLE_SHEET, (row, col) => {
    if (cells.kindAt(row, col) !== CellKind.Date) return;
    const text = cells.textAt(row, col)!.replace(/Z$/, "");
    const time = Date.parse(text.includes("T") ? `${text}Z` : text);
    const days = (time - Date.UTC(date1904 ? 1904 : 1899, date1904 ? 0 : 11, date1904 ? 1 : 30)) / DAY;
    if (Number.isNaN(days)) return;
    // Workbooks have a 29 February in 1900.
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
