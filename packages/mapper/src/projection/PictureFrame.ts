import type { Box, Edges, Point } from "@zorvy/graphics";
import { containsPoint, type PagePoint } from "./boxes.ts";

/** The angle unit in files (60,000ths of a degree) in radians. */
const RADIANS = Math.PI / 180 / 60_000;

/** A picture or its drag preview on a page. The box is the one before rotation around its centre. */
export interface PictureFrame extends Box {
  /** The clockwise rotation in radians. */
  readonly angle: number;
}

/** Returns the clockwise rotation of a picture in radians. */
export function pictureAngleOf({ rot = 0 }: { readonly rot: number | undefined }): number {
  return rot * RADIANS;
}

/** Returns the bounding box of a frame after rotation. */
export function boundingBoxOf({ x, y, width, height, angle }: PictureFrame): Box {
  const [sin, cos] = [Math.abs(Math.sin(angle)), Math.abs(Math.cos(angle))];
  const [across, down] = [width * cos + height * sin, width * sin + height * cos];
  return { x: x + (width - across) / 2, y: y + (height - down) / 2, width: across, height: down };
}

/** Whether a point is on a rotated frame. `margin` enlarges the frame on each side, or reduces it if negative. */
export function isOnFrame(frame: PictureFrame, point: PagePoint, margin = 0): boolean {
  const [middleX, middleY] = [frame.x + frame.width / 2, frame.y + frame.height / 2];
  const way = rotateVector({ x: point.x - middleX, y: point.y - middleY }, -frame.angle);
  return containsPoint(frame, { x: middleX + way.x, y: middleY + way.y }, margin);
}

/**
 * Returns a frame with its own edges moved outwards by these distances. The other edges keep their displayed position.
 */
export function moveFrameEdges(frame: PictureFrame, { l = 0, t = 0, r = 0, b = 0 }: Edges): PictureFrame {
  const { x, y, width, height, angle } = frame;
  const middle = rotateVector({ x: (r - l) / 2, y: (b - t) / 2 }, angle);
  const corner = { x: x + middle.x - (l + r) / 2, y: y + middle.y - (t + b) / 2 };
  return { ...corner, width: width + l + r, height: height + t + b, angle };
}

/** Returns a vector after clockwise rotation. */
export function rotateVector({ x, y }: Point, angle: number): Point {
  const [sin, cos] = [Math.sin(angle), Math.cos(angle)];
  return { x: x * cos - y * sin, y: x * sin + y * cos };
}
