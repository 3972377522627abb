import { clamp } from "@zorvy/utils";

/** A size in points as other programs take it. Files can say anything. */
export function clampFontSize(points: number): number {
  return clamp(points, 1, 409);
}
