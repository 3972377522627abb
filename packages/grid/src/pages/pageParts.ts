import type { Box, Point, Size } from "@zorvy/graphics";
import type { Range, Span } from "@zorvy/ranges";
import type { LineOffsets } from "../geometry/LineOffsets.ts";
import type { SheetGeometry } from "../geometry/SheetGeometry.ts";
import type { SheetPage } from "./PrintPage.ts";

/** A part of a sheet on a page: the page's own cells, or repeated titles. */
export interface PagePart {
  readonly range: Range;
  /** The part of the sheet. */
  readonly box: Box;
  /** The position on the page, relative to the printed area. */
  readonly at: Point;
}

/** Returns the parts of a page, with space for the headings above and to the left. */
export function pageParts(
  { path, box, titles }: SheetPage,
  { cs, rs }: SheetGeometry,
  headings: Size = { width: 0, height: 0 },
): PagePart[] {
  const [, top, left, bottom, right] = path;
  const columns = stripsOf(cs, titles.columns, { lines: [left, right], start: box.x, length: box.width });
  const rows = stripsOf(rs, titles.rows, { lines: [top, bottom], start: box.y, length: box.height });
  return rows.flatMap((row) =>
    columns.map((column) => ({
      range: [row.lines[0], column.lines[0], row.lines[1], column.lines[1]],
      box: { x: column.start, y: row.start, width: column.length, height: row.length },
      at: { x: headings.width + column.at, y: headings.height + row.at },
    })),
  );
}

interface Strip {
  readonly lines: Span;
  readonly start: number;
  readonly length: number;
}

function stripsOf(offsets: LineOffsets, title: Span | undefined, own: Strip): (Strip & { readonly at: number })[] {
  if (!title) return [{ ...own, at: 0 }];
  const start = offsets.at(title[0]);
  const length = offsets.at(title[1] + 1) - start;
  return [
    { lines: title, start, length, at: 0 },
    { ...own, at: length },
  ];
}
