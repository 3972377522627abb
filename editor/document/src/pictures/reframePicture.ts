import { clamp } from "@zorvy/utils";

/** No length in a file is more than 22 inches. */
export const LONGEST_SIDE = 2112;

/** A side of a picture as it is stored: in whole pixels. */
export function toExtent(length: number): number {
  return clamp(Math.round(length), 1, LONGEST_SIDE);
}
