import type { Box, DrawingContext } from "@zorvy/mapper";
import { type Edges, pictureOutline, type ShapeNode, type TreePictureNode } from "@zorvy/zizove";
import { clipped } from "./clipped.ts";
import { useOutline } from "./shapeStyles.ts";
import { deletedColor } from "./textColor.ts";

/** Files count angles in 60,000ths of a degree. */
const RADIANS = Math.PI / 180 / 60_000;

/** The cross in the corner of a picture whose deletion is tracked, in pixels. */
const cross = { size: 12, inset: 4, lineWidth: 2, outlineWidth: 0.5 };

/** Paints a picture that stands in a line. Its room there includes what shadows and a rotation add to its frame. */
export function paintInlinePicture(context: DrawingContext, picture: TreePictureNode, room: Box): void {
  const { l = 0, t = 0, r = 0, b = 0 } = picture.drawing?.effectExtent ?? {};
  const frame = { x: room.x + l, y: room.y + t, width: room.width - l - r, height: room.height - t - b };
  paintPicture(context, picture, frame);
}

/** Paints a picture in its frame, which is given as it lies before the rotation. */
export function paintPicture(context: DrawingContext, picture: TreePictureNode | ShapeNode, frame: Box): void {
  const { width, height } = frame;
  if (width <= 0 || height <= 0) return;
  context.save();
  context.translate(frame.x + width / 2, frame.y + height / 2);
  if (picture.rot) context.rotate(picture.rot * RADIANS);
  if (picture.flipH || picture.flipV) context.scale(picture.flipH ? -1 : 1, picture.flipV ? -1 : 1);
  const centered = { x: -width / 2, y: -height / 2, width, height };
  const whole = uncropped(inset(centered, picture.stretchRect), picture.srcRect);
  const draw = () => context.drawPicture(picture, whole.x, whole.y, whole.width, whole.height);
  if (picture.srcRect || whole.width > width || whole.height > height) clipped(context, centered, draw);
  else draw();
  const outline = pictureOutline(picture);
  if (outline) {
    // The line lies outside the frame, and covers nothing of the picture.
    const line = useOutline(context, outline, picture);
    context.strokeRect(centered.x - line / 2, centered.y - line / 2, width + line, height + line);
  }
  context.restore();
  if (picture.effectiveDel) paintCross(context, frame);
}

function inset({ x, y, width, height }: Box, { l = 0, t = 0, r = 0, b = 0 }: Edges = {}): Box {
  return { x: x + l * width, y: y + t * height, width: width * (1 - l - r), height: height * (1 - t - b) };
}

/** Where the whole image lies when what is left of it fills `shown`. */
function uncropped(shown: Box, { l = 0, t = 0, r = 0, b = 0 }: Edges = {}): Box {
  if (l + r >= 1 || t + b >= 1) return shown;
  const [width, height] = [shown.width / (1 - l - r), shown.height / (1 - t - b)];
  return { x: shown.x - l * width, y: shown.y - t * height, width, height };
}

function paintCross(context: DrawingContext, frame: Box): void {
  const { size, inset, lineWidth, outlineWidth } = cross;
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
