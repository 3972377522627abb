import type { DrawingContext } from "@zorvy/graphics";
import { fitImageInCell } from "./fitImageInCell.ts";
import type { SeenCells } from "./SeenCells.ts";

/** Paints the pictures that cells show in place of a text. */
export function paintCellPictures(context: DrawingContext, cells: SeenCells): void {
  cells.eachBox((row, col, box) => {
    const name = cells.pictureAt(row, col);
    const picture = name === undefined ? undefined : cells.view.pictureOf?.(name);
    if (!picture?.content) return;
    const { horizontal, vertical } = cells.lookOf(row, col);
    const inner = { ...box, width: box.width - 1, height: box.height - 1 };
    const { x, y, width, height } = fitImageInCell(picture.content, inner, horizontal, vertical);
    context.drawPicture(picture, x, y, width, height);
  });
}
