import type { Box, Point } from "@zorvy/graphics";
import type { DrawingRect } from "@zorvy/sheet-operations";
import { gridDataStore } from "../grid/GridDataStore.ts";
import { panesStore } from "../grid/PanesStore.ts";
import { scrollStore } from "../grid/ScrollStore.ts";
import { selectionStore } from "../selection/SelectionStore.ts";
import { drawingsStore } from "./DrawingsStore.ts";

/** In pixels: how far a new drawing is moved if it would cover another one. */
export const DRAWING_OFFSET = 20;

/**
 * Returns the position of a new drawing: in the middle of the visible area, or at the active cell. A drawing that is
 * larger than the visible area is scaled down. In the middle, it is moved if another drawing begins at the same
 * position.
 */
export function placeInVisibleArea(
  size: { readonly width: number; readonly height: number },
  place: "center" | "cell",
  shift: Point = { x: 0, y: 0 },
): DrawingRect {
  const { cs, rs } = gridDataStore;
  const { zoom } = scrollStore;
  const { origin, width: paneWidth, height: paneHeight } = panesStore.panes.at(-1)!;
  const [seenWidth, seenHeight] = [paneWidth / zoom, paneHeight / zoom];
  const scale = Math.min(1, seenWidth / size.width, seenHeight / size.height);
  const [width, height] = [Math.round(size.width * scale), Math.round(size.height * scale)];
  const [row, column] = selectionStore.activeCell;
  const corner =
    place === "cell"
      ? { x: cs.at(column), y: rs.at(row) }
      : { x: origin.x + (seenWidth - width) / 2, y: origin.y + (seenHeight - height) / 2 };
  const box = { x: corner.x + shift.x, y: corner.y + shift.y, width, height };
  const isTaken = () =>
    drawingsStore.drawings.some(({ position: { x, y } }) => Math.hypot(x - box.x, y - box.y) < DRAWING_OFFSET / 2);
  while (place === "center" && isTaken()) {
    box.x += DRAWING_OFFSET;
    box.y += DRAWING_OFFSET;
  }
  return drawingRectOf(box);
}

/** Converts a box on the sheet to a position relative to the cell of its top left corner. */
export function drawingRectOf({ x, y, width, height }: Box): DrawingRect {
  const { cs, rs } = gridDataStore;
  const [colIndex, rowIndex] = [cs.indexAt(x), rs.indexAt(y)];
  return { colIndex, colOffset: x - cs.at(colIndex), rowIndex, rowOffset: y - rs.at(rowIndex), width, height };
}
