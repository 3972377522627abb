/*
 * Paints the image, or a placeholder if the content is missing, and strokes the border in a
 * callback that receives the frame.
 */
import {
  type Box,
  type DrawingContext,
  type FramedPicture,
  paintFramedPicture,
  placeholderPicture,
} from "@zorvy/graphics";
import type { PartNode, ThemeNode } from "@zorvy/workbook";
import { getChartElementStyle, TRANSPARENT } from "../charts/reading/elementStyles.ts";

/** Paints a picture of a sheet with its border. A picture without an image is a grey box. */
export function paintSheetPicture(
  context: DrawingContext,
  picture: FramedPicture,
  node: PartNode<"xdr:CT_Picture"> | undefined,
  theme: ThemeNode,
  box: Box,
): void {
  const shown = { ...picture, content: picture.content ?? placeholderPicture() };
  // Without a colour there is no border, and a colour without a width gives a line of 1.
  const { borderColor = TRANSPARENT, borderWidth = 1 } = getChartElementStyle(node?.spPr, theme);
  paintFramedPicture(context, shown, box, (frame) => {
    // A canvas ignores a line width of 0 and would keep the previous one, so this case must not
    // reach the stroke.
    if (borderColor === TRANSPARENT || !borderWidth) return;
    context.strokeStyle = borderColor;
    context.lineWidth = borderWidth;
    context.strokeRect(frame.x, frame.y, frame.width, frame.height);
  });
}
