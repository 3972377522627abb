import { type Box, type DrawingContext, paintFramedPicture } from "@zorvy/graphics";
import { readPictureOutline, type ShapeNode, type TreePictureNode } from "@zorvy/zizove";
import { applyOutlineStyle } from "./shapeStyles.ts";
import { deletedColor } from "./textColor.ts";

/** The cross in the corner of a picture with a tracked deletion, in pixels. */
const deletionCross = { size: 12, inset: 4, lineWidth: 2, outlineWidth: 0.5 };

/**
 * Paints a picture in a line of text. `room` also includes the space that shadows and the rotation need around the
 * picture's frame.
 */
export function paintInlinePicture(context: DrawingContext, picture: TreePictureNode, space: Box): void {
  const { l = 0, t = 0, r = 0, b = 0 } = picture.drawing?.effectExtent ?? {};
  const frame = { x: space.x + l, y: space.y + t, width: space.width - l - r, height: space.height - t - b };
  paintPicture(context, picture, frame);
}

/** Paints a picture in its frame. `frame` is the frame before the rotation. */
export function paintPicture(context: DrawingContext, picture: TreePictureNode | ShapeNode, frame: Box): void {
  paintFramedPicture(context, picture, frame, ({ x, y, width, height }) => {
    const outline = readPictureOutline(picture);
    if (!outline) return;
    // The line is outside the frame, so that it doesn't cover any part of the picture.
    const line = applyOutlineStyle(context, outline, picture);
    context.strokeRect(x - line / 2, y - line / 2, width + line, height + line);
  });
  if (picture.effectiveDel) paintCross(context, frame);
}

function paintCross(context: DrawingContext, frame: Box): void {
  const { size, inset, lineWidth, outlineWidth } = deletionCross;
  if (Math.min(frame.width, frame.height) < size + 2 * inset) return;
  const outlined = lineWidth + 2 * outlineWidth;
  const cap = outlined / Math.SQRT2;
  const side = size - 2 * cap;
  const [x, y] = [frame.x + frame.width - inset - size + cap, frame.y + inset + cap];
  context.save();
  context.lineCap = "square";
  context.beginPath();
  context.moveTo(x, y);
  context.lineTo(x + side, y + side);
  context.moveTo(x + side, y);
  context.lineTo(x, y + side);
  context.strokeStyle = "#FFFFFF";
  context.lineWidth = outlined;
  context.stroke();
  context.strokeStyle = deletedColor;
  context.lineWidth = lineWidth;
  context.stroke();
  context.restore();
}
