import type { Box, Edges, Point } from "@zorvy/graphics";
import { contains, type PagePoint } from "./boxes.ts";

/** Files count angles in 60,000ths of a degree. */
const RADIANS = Math.PI / 180 / 60_000;

/** A picture, or the ghost of one, on a page: its box before it is turned round its middle. */
export interface PictureFrame extends Box {
  /** Clockwise, in radians. */
  readonly angle: number;
}

/** How far a picture is turned clockwise, in radians. */
export function angleOf({ rot = 0 }: { readonly rot: number | undefined }): number {
  return rot * RADIANS;
}

/** The upright box that a frame fills when it is turned. */
export function boundingBoxOf({ x, y, width, height, angle }: PictureFrame): Box {
  const [sin, cos] = [Math.abs(Math.sin(angle)), Math.abs(Math.cos(angle))];
  const [across, down] = [width * cos + height * sin, width * sin + height * cos];
  return { x: x + (width - across) / 2, y: y + (height - down) / 2, width: across, height: down };
}

/** Whether a point lies on a frame as it shows. A margin widens the frame on every side, or narrows it. */
export function isOnFrame(frame: PictureFrame, point: PagePoint, margin = 0): boolean {
  const [middleX, middleY] = [frame.x + frame.width / 2, frame.y + frame.height / 2];
  const way = turned({ x: point.x - middleX, y: point.y - middleY }, -frame.angle);
  return contains(frame, { x: middleX + way.x, y: middleY + way.y }, margin);
}

/** A frame whose own edges have moved outwards by so much. Those that haven't stay where they show. */
export function withEdgesMoved(frame: PictureFrame, { l = 0, t = 0, r = 0, b = 0 }: Edges): PictureFrame {
  const { x, y, width, height, angle } = frame;
  const middle = turned({ x: (r - l) / 2, y: (b - t) / 2 }, angle);
  const corner = { x: x + middle.x - (l + r) / 2, y: y + middle.y - (t + b) / 2 };
  return { ...corner, width: width + l + r, height: height + t + b, angle };
}

/** A way, turned clockwise. */
export function turned({ x, y }: Point, angle: number): Point {
  const [sin, cos] = [Math.sin(angle), Math.cos(angle)];
  return { x: x * cos - y * sin, y: x * sin + y * cos };
}
