import { unitRatios } from "@zorvy/utils";

/** Rounds a length to what a file can store. */
export function toWholeTwips(pixels: number): number {
  return Math.round(pixels * unitRatios.twipsPerPixel) / unitRatios.twipsPerPixel + 0;
}
