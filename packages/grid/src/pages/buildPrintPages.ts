import type { Size } from "@zorvy/graphics";
import type { Range } from "@zorvy/ranges";
import { getRangeRect } from "../geometry/getRangeRect.ts";
import type { SheetGeometry } from "../geometry/SheetGeometry.ts";
import type { PrintScale } from "./PageSetup.ts";
import { type PageSetup, printableSize } from "./PageSetup.ts";
import type { PrintTitles, SheetPage } from "./PrintPage.ts";
import { type PageBand, splitIntoPageBands, titleLengthBefore } from "./splitIntoPageBands.ts";

/**
 * Above this number, only pages with contents are created, because a single cell in the last corner of a sheet would
 * otherwise cause millions of pages.
 */
const MAX_PAGES = 10_000;
const MIN_PERCENT = 10;
const NONE: Size = { width: 0, height: 0 };

/** The part of a sheet to print, and its settings. */
export interface PrintedArea {
  readonly sheet: number;
  readonly area: Range;
  readonly geometry: SheetGeometry;
  readonly setup: PageSetup;
  readonly titles?: PrintTitles;
  /** The size of the printed row and column headings at zoom 1. */
  readonly headings?: Size;
  /** Rows and columns that begin a new page. Ignored if the sheet is scaled to fit on pages. */
  readonly breaks?: { readonly rows: ReadonlySet<number>; readonly columns: ReadonlySet<number> };
  /** Whether the pages are ordered from left to right first, and not from top to bottom. */
  readonly runsAcross?: boolean;
  hasContent(range: Range): boolean;
}

/** Divides a part of a sheet into pages. */
export function buildPrintPages(printed: PrintedArea): SheetPage[] {
  const { sheet, area, geometry, runsAcross, hasContent } = printed;
  const { cs, rs } = geometry;
  const [top, left, bottom, right] = area;
  const scaleFactor = scaleFactorOf(printed);
  let { columns, rows } = bandsAt(printed, scaleFactor);
  const isHuge = columns.length * rows.length > MAX_PAGES;
  if (isHuge) {
    rows = rows.filter(({ first, last }) => hasContent([first, left, last, right]));
    columns = columns.filter(({ first, last }) => hasContent([top, first, bottom, last]));
  }
  const pageOf = (column: PageBand, row: PageBand): SheetPage => ({
    path: [sheet, row.first, column.first, row.last, column.last],
    box: {
      x: cs.at(column.first) + column.offset,
      y: rs.at(row.first) + row.offset,
      width: column.length,
      height: row.length,
    },
    titles: { rows: row.title, columns: column.title },
    scaleFactor,
  });
  const isWanted = ({ path: [, ...range] }: SheetPage) => !isHuge || hasContent(range);
  return runsAcross
    ? rows.flatMap((row) => columns.map((column) => pageOf(column, row)).filter(isWanted))
    : columns.flatMap((column) => rows.map((row) => pageOf(column, row)).filter(isWanted));
}

function scaleFactorOf(printed: PrintedArea): number {
  const { setup, area, geometry, titles, headings = NONE } = printed;
  const { scale } = setup;
  if (typeof scale === "string") {
    const { width, height } = getRangeRect(area, geometry);
    const size = {
      width: headings.width + width + titleLengthBefore(geometry.cs, area[1], titles?.columns),
      height: headings.height + height + titleLengthBefore(geometry.rs, area[0], titles?.rows),
    };
    return getPrintScaleFactor(scale, size, printableSize(setup));
  }
  if ("factor" in scale) return scale.factor;
  const fits = (percent: number) => {
    const { columns, rows } = bandsAt(printed, percent / 100);
    return columns.length <= (scale.pagesAcross || columns.length) && rows.length <= (scale.pagesDown || rows.length);
  };
  let [least, most] = [MIN_PERCENT, 100];
  while (least < most) {
    const middle = Math.ceil((least + most) / 2);
    if (fits(middle)) least = middle;
    else most = middle - 1;
  }
  return least / 100;
}

function bandsAt({ area, geometry, setup, titles, headings = NONE, breaks }: PrintedArea, scaleFactor: number) {
  const [top, left, bottom, right] = area;
  const { width, height } = printableSize(setup);
  const isFitted = typeof setup.scale === "string" ? setup.scale !== "Regular" : !("factor" in setup.scale);
  const settingsFor = (way: "rows" | "columns") => ({
    title: titles?.[way],
    breaks: isFitted ? undefined : breaks?.[way],
  });
  return {
    columns: splitIntoPageBands(
      geometry.cs,
      Math.max(width / scaleFactor - headings.width, 1),
      left,
      right,
      settingsFor("columns"),
    ),
    rows: splitIntoPageBands(
      geometry.rs,
      Math.max(height / scaleFactor - headings.height, 1),
      top,
      bottom,
      settingsFor("rows"),
    ),
  };
}

/** Returns the scale of an area, which is only ever reduced. */
function getPrintScaleFactor(scale: PrintScale, area: Size, page: Size): number {
  const byWidth = page.width / (area.width || page.width);
  const byHeight = page.height / (area.height || page.height);
  const factors = {
    Regular: 1,
    AllColsOnPage: byWidth,
    AllRowsOnPage: byHeight,
    WholeSheetOnPage: Math.min(byWidth, byHeight),
  };
  return Math.min(factors[scale], 1);
}
