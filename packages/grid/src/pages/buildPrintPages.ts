import type { Range } from "@zorvy/ranges";
import { getRangeRect } from "../geometry/getRangeRect.ts";
import type { SheetGeometry } from "../geometry/SheetGeometry.ts";
import { getPrintScaleFactor } from "./getPrintScaleFactor.ts";
import { type PageSetup, printableSize } from "./PageSetup.ts";
import type { PrintPage } from "./PrintPage.ts";
import { type PageBand, splitIntoPageBands } from "./splitIntoPageBands.ts";

/** A cell in the last corner of a sheet would make millions of pages. Of so many, only those that show something are made. */
const MOST_PAGES = 10_000;

/** Cuts a part of a sheet into pages, which run down the sheet first and then across. */
export function buildPrintPages(
  sheet: number,
  area: Range,
  geometry: SheetGeometry,
  setup: PageSetup,
  hasContent: (range: Range) => boolean,
): PrintPage[] {
  const { cs, rs } = geometry;
  const page = printableSize(setup);
  const scaleFactor = getPrintScaleFactor(setup.scale, getRangeRect(area, geometry), page);
  const [top, left, bottom, right] = area;
  let columns = splitIntoPageBands(cs, page.width / scaleFactor, left, right);
  let rows = splitIntoPageBands(rs, page.height / scaleFactor, top, bottom);
  const isHuge = columns.length * rows.length > MOST_PAGES;
  if (isHuge) {
    rows = rows.filter(({ first, last }) => hasContent([first, left, last, right]));
    columns = columns.filter(({ first, last }) => hasContent([top, first, bottom, last]));
  }
  const pageOf = (column: PageBand, row: PageBand): PrintPage => ({
    path: [sheet, row.first, column.first, row.last, column.last],
    box: {
      x: cs.at(column.first) + column.offset,
      y: rs.at(row.first) + row.offset,
      width: column.length,
      height: row.length,
    },
    scaleFactor,
  });
  return columns.flatMap((column) =>
    rows
      .filter((row) => !isHuge || hasContent([row.first, column.first, row.last, column.last]))
      .map((row) => pageOf(column, row)),
  );
}
