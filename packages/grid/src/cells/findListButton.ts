import type { Box } from "@zorvy/graphics";
import type { Range } from "@zorvy/ranges";
import { getRangeRect } from "../geometry/getRangeRect.ts";
import type { SheetView } from "../scene/SheetView.ts";
import type { PlacedText } from "./placeText.ts";
import { placeTexts } from "./placeTexts.ts";
import { VisibleCells } from "./VisibleCells.ts";

/**
 * Returns the button that opens the drop-down list of a cell or merged range, and its chip, in sheet coordinates.
 * Returns `undefined` if the value leaves no space for a button.
 */
export function findListButton(
  view: Pick<SheetView, "model" | "modelWithDraft" | "sheet" | "geometry" | "conditionAt">,
  cell: Range,
): Pick<PlacedText, "listButton" | "chip"> | undefined {
  const [row, column] = cell;
  const range = [row, column, row, column] as const;
  const cells = new VisibleCells({ ...view, origin: { x: 0, y: 0 }, range, showsGridLines: false });
  if (!cells.rows.indexes.length || !cells.columns.indexes.length) return undefined;
  const { x, y, width, height } = getRangeRect(cell, view.geometry);
  // The neighbouring cells are laid out, too.
  const isInside = (box: Box) => box.x >= x && box.y >= y && box.x < x + width && box.y < y + height;
  return placeTexts(cells).find(({ listButton }) => listButton && isInside(listButton));
}
