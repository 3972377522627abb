import { clamp } from "@zorvy/utils";

/** Limits a font size in points to the range that other programs support. */
export function clampFontSize(points: number): number {
  return clamp(points, 1, 409);
}
