import { unitRatios } from "@zorvy/utils";

/** A length as a file can hold it. */
export function toWholeTwips(pixels: number): number {
  return Math.round(pixels * unitRatios.twipsPerPixel) / unitRatios.twipsPerPixel + 0;
}
