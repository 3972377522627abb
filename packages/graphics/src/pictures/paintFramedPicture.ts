import type { Box } from "../drawing/Box.ts";
import type { DrawingContext, Picture } from "../drawing/DrawingContext.ts";
import type { Edges } from "../drawing/Edges.ts";
import { withClip } from "../drawing/withClip.ts";

/** Factor from the unit of angles in files, 60,000ths of a degree. */
const RADIANS = Math.PI / 180 / 60_000;

/** A picture with its position in the frame. */
export interface FramedPicture extends Picture {
  /** Clockwise, in 60,000ths of a degree. */
  readonly rot?: number;
  /** Whether the image is mirrored horizontally and vertically. */
  readonly flipH?: boolean;
  readonly flipV?: boolean;
  /** The cropped part at each side, as a fraction of the image. */
  readonly srcRect?: Edges;
  /** The distance between the frame and the image at each side, as a fraction of the frame. */
  readonly stretchRect?: Edges;
}

/**
 * Paints a picture in its frame, which is given without the rotation. `paintOver` can add details, such as an outline,
 * that are rotated and mirrored with the picture; its argument is the frame in the rotated coordinates.
 */
export function paintFramedPicture(
  context: DrawingContext,
  picture: FramedPicture,
  { x, y, width, height }: Box,
  paintOver?: (frame: Box) => void,
): void {
  if (width <= 0 || height <= 0) return;
  context.save();
  context.translate(x + width / 2, y + height / 2);
  if (picture.rot) context.rotate(picture.rot * RADIANS);
  if (picture.flipH || picture.flipV) context.scale(picture.flipH ? -1 : 1, picture.flipV ? -1 : 1);
  const centered = { x: -width / 2, y: -height / 2, width, height };
  const whole = uncropped(inset(centered, picture.stretchRect), picture.srcRect);
  const draw = () => context.drawPicture(picture, whole.x, whole.y, whole.width, whole.height);
  if (picture.srcRect || whole.width > width || whole.height > height) withClip(context, centered, draw);
  else draw();
  paintOver?.(centered);
  context.restore();
}

function inset({ x, y, width, height }: Box, { l = 0, t = 0, r = 0, b = 0 }: Edges = {}): Box {
  return { x: x + l * width, y: y + t * height, width: width * (1 - l - r), height: height * (1 - t - b) };
}

/** Returns the position of the whole image if its visible part fills `shown`. */
function uncropped(shown: Box, { l = 0, t = 0, r = 0, b = 0 }: Edges = {}): Box {
  if (l + r >= 1 || t + b >= 1) return shown;
  const [width, height] = [shown.width / (1 - l - r), shown.height / (1 - t - b)];
  return { x: shown.x - l * width, y: shown.y - t * height, width, height };
}
