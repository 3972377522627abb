/*
 * Measures and paints the row and column headings of a printed page. The size from `headingsSize`
 * is the space that the page parts leave free at the top and left, and `paintHeadings` needs the
 * same size to recognise the outermost parts. For these it goes through the lines of each part and
 * draws a box with a centred name for each visible piece.
 */
import { type DrawingContext, type Size, withClip } from "@zorvy/graphics";
import { columnName } from "@zorvy/ranges";
import { defaultCellFont } from "@zorvy/sheet-operations";
import type { SpreadsheetModel } from "@zorvy/workbook";
import { resolveFont } from "../formats/ResolvedCellFormat.ts";
import { fontUnitsOf } from "../geometry/fontUnitsOf.ts";
import type { LineOffsets } from "../geometry/LineOffsets.ts";
import type { SheetGeometry } from "../geometry/SheetGeometry.ts";
import { buildCellFont, type CellFont, widthInCellFont } from "../text/CellFont.ts";
import type { PagePart } from "./pageParts.ts";

const LINE_COLOR = "#000000";
const LINE_WIDTH = 0.5;

/** Returns the size of the row and column headings if the file has them printed. */
export function headingsSize({ worksheet, styleSheet }: SpreadsheetModel, sheet: number): Size {
  const { printOptions, sheetData } = worksheet[sheet]!;
  if (!printOptions?.headings) return { width: 0, height: 0 };
  const { digitWidth, rowHeight } = fontUnitsOf(defaultCellFont(styleSheet));
  // Row indexes start at 0, so a last used row of 99 is printed as "100": three digits, and a
  // width of five digits with the padding.
  const digits = `${(sheetData.usedArea?.[2] ?? 0) + 1}`.length;
  return { width: (digits + 2) * digitWidth, height: rowHeight };
}

/** Paints the column letters above the first parts of a page, and the row numbers to the left of them. */
export function paintHeadings(
  context: DrawingContext,
  model: SpreadsheetModel,
  parts: readonly PagePart[],
  { cs, rs }: SheetGeometry,
  { width, height }: Size,
): void {
  const font = buildCellFont(resolveFont(model, defaultCellFont(model.styleSheet)));
  // The names are filled in the same colour as the lines.
  context.fillStyle = LINE_COLOR;
  context.strokeStyle = LINE_COLOR;
  context.lineWidth = LINE_WIDTH;
  const paint = (name: string, x: number, y: number, boxWidth: number, boxHeight: number) => {
    context.strokeRect(x, y, boxWidth, boxHeight);
    // Clipping keeps a name inside a narrow column. The border is stroked before, so that its
    // outer half isn't cut off.
    withClip(context, { x, y, width: boxWidth, height: boxHeight }, () =>
      paintName(context, font, name, x + boxWidth / 2, y + boxHeight / 2),
    );
  };
  for (const { range, box, at } of parts) {
    // Parts in the top strip start right below the headings. With repeated title rows these are
    // the titles, so the letters aren't painted again above the page's own rows.
    if (at.y === height) {
      eachLine(cs, range[1], range[3], box.x, box.width, (col, start, length) =>
        paint(columnName(col), at.x + start, 0, length, height),
      );
    }
    if (at.x === width) {
      eachLine(rs, range[0], range[2], box.y, box.height, (row, start, length) =>
        paint(`${row + 1}`, 0, at.y + start, width, length),
      );
    }
  }
}

/** Visits the visible rows or columns, with the visible part of each relative to the start of the page part. */
function eachLine(
  offsets: LineOffsets,
  first: number,
  last: number,
  origin: number,
  length: number,
  visit: (line: number, start: number, length: number) => void,
): void {
  for (let line = first; line <= last; line++) {
    // Cuts a line to the part of it on this page: a column from 50 to 280 in a box that starts at
    // 200 and is 80 long gives start 0 and end 80.
    const start = Math.max(offsets.at(line) - origin, 0);
    const end = Math.min(offsets.at(line + 1) - origin, length);
    // Hidden lines have no length and are skipped.
    if (end > start) visit(line, start, end - start);
  }
}

function paintName(context: DrawingContext, font: CellFont, name: string, x: number, y: number): void {
  const width = widthInCellFont(name, font);
  // Centres the line of text on the point: with a line height of 20 and a descent of 4, the
  // baseline is 6 below the centre.
  context.drawText(name, x - width / 2, y + font.lineHeight / 2 - font.descent, width, font.fontString);
}
