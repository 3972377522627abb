import type { Box, Point } from "@zorvy/graphics";

/** A box before it is rotated about its centre. `angle` is clockwise, in degrees. */
export interface RotatedRect extends Box {
  readonly angle: number;
}

/** Rotates a point or a vector about the origin. */
export function rotatePoint({ x, y }: Point, angle: number): Point {
  const radians = (angle * Math.PI) / 180;
  const [cos, sin] = [Math.cos(radians), Math.sin(radians)];
  return { x: x * cos - y * sin, y: x * sin + y * cos };
}

export function centerOf({ x, y, width, height }: Box): Point {
  return { x: x + width / 2, y: y + height / 2 };
}

/** Returns the smallest upright box around a rotated box. */
export function boundingBoxOf({ x, y, width, height, angle }: RotatedRect): Box {
  const [cos, sin] = [Math.cos, Math.sin].map((of) => Math.abs(of((angle * Math.PI) / 180)));
  const [wide, high] = [width * cos! + height * sin!, width * sin! + height * cos!];
  return { x: x + (width - wide) / 2, y: y + (height - high) / 2, width: wide, height: high };
}

/** Returns the same point of the drawing before the box is rotated. */
export function toUnrotatedPoint(point: Point, rect: RotatedRect): Point {
  const middle = centerOf(rect);
  const own = rotatePoint({ x: point.x - middle.x, y: point.y - middle.y }, -rect.angle);
  return { x: middle.x + own.x, y: middle.y + own.y };
}

/** Whether two boxes intersect. Boxes that only touch don't. */
export function boxesOverlap(box: Box, other: Box): boolean {
  return (
    box.x < other.x + other.width &&
    other.x < box.x + box.width &&
    box.y < other.y + other.height &&
    other.y < box.y + box.height
  );
}
