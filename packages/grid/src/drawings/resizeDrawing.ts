import type { Box, Point } from "@zorvy/graphics";
import { centerOf, type RotatedRect, rotatePoint, toUnrotatedPoint } from "./RotatedRect.ts";

/** The sides that a resize handle moves: top, right, bottom and left. */
export const RESIZE_CONTROLS = ["t", "tr", "r", "br", "b", "bl", "l", "tl"] as const;
export type ResizeControl = (typeof RESIZE_CONTROLS)[number];

/** In pixels of the screen. */
const HANDLE = 9;

export interface ResizeSettings {
  /** The top left corner of the cells, which limits the size. */
  readonly minLeft: number;
  readonly minTop: number;
  readonly minSize: number;
  /** Whether dragging a corner keeps the aspect ratio. */
  readonly keepsAspect: boolean;
  /** Whether the opposite side moves as well, so that the centre stays in place. */
  readonly fromCenter?: boolean;
}

/** Returns the resize handle at a point. Corners have priority over sides. */
export function findResizeControl(rect: RotatedRect, point: Point, zoom: number): ResizeControl | undefined {
  const { x, y } = toUnrotatedPoint(point, rect);
  const reach = HANDLE / zoom;
  const isIn = (at: number, start: number, length: number) => at >= start - reach && at <= start + length + reach;
  if (!isIn(x, rect.x, rect.width) || !isIn(y, rect.y, rect.height)) return undefined;
  const isNear = (at: number, edge: number) => Math.abs(at - edge) <= reach / 2;
  const vertical = isNear(y, rect.y) ? "t" : isNear(y, rect.y + rect.height) ? "b" : "";
  const horizontal = isNear(x, rect.x) ? "l" : isNear(x, rect.x + rect.width) ? "r" : "";
  return (vertical + horizontal || undefined) as ResizeControl | undefined;
}

/** Returns a drawing after one of its handles was dragged by `distance`. The opposite side or corner stays in place. */
export function resizeDrawing(
  base: RotatedRect,
  control: ResizeControl,
  distance: Point,
  { minLeft, minTop, minSize, keepsAspect, fromCenter }: ResizeSettings,
): RotatedRect {
  const moved = rotatePoint(distance, -base.angle);
  const across = stretch([base.x, base.width], sideOf(control, "l", "r"), moved.x, minLeft, minSize);
  const down = stretch([base.y, base.height], sideOf(control, "t", "b"), moved.y, minTop, minSize);
  let [width, height] = [across.length, down.length];
  if (keepsAspect && control.length === 2) {
    // Limits both sides to the sheet.
    const space = Math.min(across.space / base.width, down.space / base.height);
    const scale = Math.min(Math.max(width / base.width, height / base.height), space);
    [width, height] = [base.width * scale, base.height * scale];
  }
  if (fromCenter) {
    const { x, y } = centerOf(base);
    return { x: x - width / 2, y: y - height / 2, width, height, angle: base.angle };
  }
  const x = across.grows === 1 ? across.fixed : across.fixed - width;
  const y = down.grows === 1 ? down.fixed : down.fixed - height;
  return placeRotated(base, { x, y, width, height });
}

function sideOf(control: ResizeControl, start: string, end: string): -1 | 0 | 1 {
  return control.includes(start) ? -1 : control.includes(end) ? 1 : 0;
}

interface Stretched {
  /** The end that stays in place, and the direction of the box from there. */
  readonly fixed: number;
  readonly grows: -1 | 1;
  readonly length: number;
  /** The maximum length. */
  readonly space: number;
}

/** Moves one end of a box in one dimension. If it is dragged past the other end, the box is mirrored. */
function stretch(
  [start, length]: readonly [start: number, length: number],
  side: -1 | 0 | 1,
  distance: number,
  least: number,
  leastLength: number,
): Stretched {
  if (side === 0) return { fixed: start, grows: 1, length, space: Infinity };
  const fixed = side === 1 ? start : start + length;
  const before = fixed - Math.min(least, start);
  const moved = length + side * distance;
  const turnsOver = moved < 0 && (side === -1 || before >= leastLength);
  const grows = turnsOver === (side === 1) ? -1 : 1;
  const space = grows === -1 ? before : Infinity;
  const wanted = turnsOver ? -moved : moved;
  return { fixed, grows, length: Math.max(Math.min(wanted, space), leastLength), space };
}

/** Resizing changes the centre of rotation, so the box is moved to keep its fixed side in place. */
function placeRotated(base: RotatedRect, upright: Box): RotatedRect {
  const [from, to] = [centerOf(base), centerOf(upright)];
  const shift = rotatePoint({ x: to.x - from.x, y: to.y - from.y }, base.angle);
  return {
    x: from.x + shift.x - upright.width / 2,
    y: from.y + shift.y - upright.height / 2,
    width: upright.width,
    height: upright.height,
    angle: base.angle,
  };
}
