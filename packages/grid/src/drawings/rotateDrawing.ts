import type { Point } from "@zorvy/graphics";
import { centerOf, type RotatedRect, toUnrotatedPoint } from "./RotatedRect.ts";

/**
 * Distance of the rotation handle below a picture, in pixels of the screen. Headers and frozen cells can't cover it
 * there.
 */
export const ROTATION_HANDLE_GAP = 20;
const REACH = 8;
/** Angles that are this close to a multiple of 90° snap to it. */
const SNAP_DEGREES = 4;

export function isOnRotationHandle(rect: RotatedRect, point: Point, zoom: number): boolean {
  const { x, y } = toUnrotatedPoint(point, rect);
  const handle = { x: rect.x + rect.width / 2, y: rect.y + rect.height + ROTATION_HANDLE_GAP / zoom };
  return Math.hypot(x - handle.x, y - handle.y) <= REACH / zoom;
}

/** Returns a picture after its rotation handle was dragged to a point. */
export function rotateDrawing(base: RotatedRect, handle: Point): RotatedRect {
  const middle = centerOf(base);
  const degrees = (Math.atan2(middle.x - handle.x, handle.y - middle.y) * 180) / Math.PI;
  const straight = Math.round(degrees / 90) * 90;
  const angle = Math.abs(degrees - straight) <= SNAP_DEGREES ? straight : Math.round(degrees);
  return { ...base, angle: (angle + 360) % 360 };
}
