import type { Box, Point } from "@zorvy/graphics";
import { middleOf, type RotatedRect, toUpright, turn } from "./RotatedRect.ts";

/** The sides that a handle moves: top, right, bottom and left. */
export const RESIZE_CONTROLS = ["t", "tr", "r", "br", "b", "bl", "l", "tl"] as const;
export type ResizeControl = (typeof RESIZE_CONTROLS)[number];

/** On the screen. */
const HANDLE = 9;

export interface ResizeSettings {
  /** The top left corner of the cells, which a drawing doesn't leave. */
  readonly minLeft: number;
  readonly minTop: number;
  readonly minSize: number;
  /** Corners keep the ratio of the sides. */
  readonly keepsAspect: boolean;
}

/** The handle at a point, if there is one. Corners go before sides. */
export function findResizeControl(rect: RotatedRect, point: Point, zoom: number): ResizeControl | undefined {
  const { x, y } = toUpright(point, rect);
  const reach = HANDLE / zoom;
  const isIn = (at: number, start: number, length: number) => at >= start - reach && at <= start + length + reach;
  if (!isIn(x, rect.x, rect.width) || !isIn(y, rect.y, rect.height)) return undefined;
  const isNear = (at: number, edge: number) => Math.abs(at - edge) <= reach / 2;
  const vertical = isNear(y, rect.y) ? "t" : isNear(y, rect.y + rect.height) ? "b" : "";
  const horizontal = isNear(x, rect.x) ? "l" : isNear(x, rect.x + rect.width) ? "r" : "";
  return (vertical + horizontal || undefined) as ResizeControl | undefined;
}

/** A drawing after one of its handles was dragged by a distance. The opposite side or corner stays where it is. */
export function resizeDrawing(
  base: RotatedRect,
  control: ResizeControl,
  distance: Point,
  { minLeft, minTop, minSize, keepsAspect }: ResizeSettings,
): RotatedRect {
  const moved = turn(distance, -base.angle);
  const across = stretch([base.x, base.width], sideOf(control, "l", "r"), moved.x, minLeft, minSize);
  const down = stretch([base.y, base.height], sideOf(control, "t", "b"), moved.y, minTop, minSize);
  let [width, height] = [across[1], down[1]];
  if (keepsAspect && control.length === 2) {
    // The side that follows the other one doesn't leave the sheet either.
    const room = Math.min(
      control.includes("l") ? roomOf(base.x, base.width, minLeft) : Infinity,
      control.includes("t") ? roomOf(base.y, base.height, minTop) : Infinity,
    );
    const scale = Math.min(Math.max(width / base.width, height / base.height), room);
    [width, height] = [base.width * scale, base.height * scale];
  }
  const x = control.includes("l") ? across[0] + across[1] - width : across[0];
  const y = control.includes("t") ? down[0] + down[1] - height : down[0];
  return placeTurned(base, { x, y, width, height });
}

/** How many times longer a side can become that grows towards the beginning of the sheet. */
function roomOf(start: number, length: number, least: number): number {
  return (start + length - Math.min(least, start)) / length;
}

function sideOf(control: ResizeControl, start: string, end: string): -1 | 0 | 1 {
  return control.includes(start) ? -1 : control.includes(end) ? 1 : 0;
}

/** One direction of a box with one of its ends moved. An end doesn't pass the other one. */
function stretch(
  [start, length]: readonly [start: number, length: number],
  side: -1 | 0 | 1,
  distance: number,
  least: number,
  leastLength: number,
): readonly [start: number, length: number] {
  if (side === 0) return [start, length];
  if (side === 1) return [start, Math.max(length + distance, leastLength)];
  const end = start + length;
  const next = Math.min(Math.max(start + distance, Math.min(least, start)), end - leastLength);
  return [next, end - next];
}

/** A turned box turns about another middle when its size changes, and would leave its place. */
function placeTurned(base: RotatedRect, upright: Box): RotatedRect {
  const [from, to] = [middleOf(base), middleOf(upright)];
  const shift = turn({ x: to.x - from.x, y: to.y - from.y }, base.angle);
  return {
    x: from.x + shift.x - upright.width / 2,
    y: from.y + shift.y - upright.height / 2,
    width: upright.width,
    height: upright.height,
    angle: base.angle,
  };
}
