import type { Box, DrawingContext, Size } from "@zorvy/graphics";
import { gridColors } from "../scene/gridColors.ts";
import type { VisibleCells } from "./VisibleCells.ts";

const DOT = 3;

/**
 * Paints the pictures that cells show in place of text. A picture that is still loading is a grey box with three dots.
 */
export function paintCellPictures(context: DrawingContext, cells: VisibleCells): void {
  cells.forEachBox((row, col, box) => {
    const name = cells.pictureAt(row, col);
    if (name === undefined) return;
    const picture = cells.view.pictureOf?.(name);
    const inner = { ...box, width: box.width - 1, height: box.height - 1 };
    if (!picture) paintLoading(context, inner);
    if (!picture?.content) return;
    const { horizontal, vertical } = cells.formatOfCell(row, col);
    const { x, y, width, height } = fitImageInCell(picture.content, inner, horizontal, vertical);
    context.drawPicture(picture, x, y, width, height);
  });
}

function paintLoading(context: DrawingContext, { x, y, width, height }: Box): void {
  context.fillStyle = gridColors.LOADING_PICTURE_COLOR;
  context.fillRect(x, y, width, height);
  context.fillStyle = gridColors.GHOST_COLOR;
  for (const step of [-2, 0, 2]) context.fillRect(x + (width - DOT) / 2 + step * DOT, y + (height - DOT) / 2, DOT, DOT);
}

/** Returns the box of a picture in its cell: the largest that fits, placed by the alignment of the cell. */
export function fitImageInCell(image: Size, cell: Box, align: string | undefined, valign: string): Box {
  const scale = image.width && image.height ? Math.min(cell.width / image.width, cell.height / image.height) : 0;
  const [width, height] = [image.width * scale, image.height * scale];
  const before = align === "center" ? 0.5 : align === "right" ? 1 : 0;
  const above = valign === "top" ? 0 : valign === "center" ? 0.5 : 1;
  return { x: cell.x + before * (cell.width - width), y: cell.y + above * (cell.height - height), width, height };
}
