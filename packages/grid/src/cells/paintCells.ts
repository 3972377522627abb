import { clipped, type DrawingContext, snap, textMeasurer } from "@zorvy/graphics";
import { getLocale } from "@zorvy/i18n";
import { displayedTextAt } from "@zorvy/sheet-operations";
import { CellKind } from "@zorvy/workbook";
import type { SheetView } from "../scene/SheetView.ts";

const GRID_COLOR = "#dfe1e5";
const TEXT_COLOR = "#000000";
const FONT = "14.667px Carlito";
const PADDING = 2;

/** Paints the cells of a view on what lies under them. */
export function paintCells(context: DrawingContext, view: SheetView): void {
  const { model, sheet, geometry, origin, range } = view;
  const { cs, rs } = geometry;
  const [top, left, bottom, right] = range;
  if (view.showsGridLines) paintGridLines(context, view);
  context.fillStyle = TEXT_COLOR;
  const { sheetData } = model.worksheet[sheet]!;
  const locale = getLocale();
  sheetData.walk([top, left, bottom, right], (row, col) => {
    const kind = sheetData.kindAt(row, col);
    if (kind === CellKind.Blank) return;
    const text = displayedTextAt(model, [sheet, row, col], locale);
    const box = {
      x: cs.at(col) - origin.x,
      y: rs.at(row) - origin.y,
      width: cs.sizeOf(col) - 1,
      height: rs.sizeOf(row) - 1,
    };
    const width = textMeasurer.widthInFont(text, FONT);
    const x = kind === CellKind.Number ? box.x + box.width - PADDING - width : box.x + PADDING;
    const paint = () => context.drawText(text, x, box.y + box.height - 4, width, FONT);
    if (width + 2 * PADDING > box.width) clipped(context, box, paint);
    else paint();
  });
}

function paintGridLines(context: DrawingContext, { geometry, origin, range }: SheetView): void {
  const { cs, rs } = geometry;
  const [top, left, bottom, right] = range;
  const { pixelSize } = context;
  const [x0, y0] = [cs.at(left) - origin.x, rs.at(top) - origin.y];
  const [x1, y1] = [cs.at(right + 1) - origin.x, rs.at(bottom + 1) - origin.y];
  context.fillStyle = GRID_COLOR;
  // The last pixels of a cell are its lines.
  for (let col = left; col <= right; col++)
    if (!cs.isHidden(col))
      context.fillRect(snap(cs.at(col + 1) - origin.x, pixelSize) - pixelSize, y0, pixelSize, y1 - y0);
  for (let row = top; row <= bottom; row++)
    if (!rs.isHidden(row))
      context.fillRect(x0, snap(rs.at(row + 1) - origin.y, pixelSize) - pixelSize, x1 - x0, pixelSize);
}
