import { roundToStep } from "@zorvy/utils";
import type { TabStop } from "../properties/TabStop.ts";

const DEFAULT_DISTANCE = 48;

/** Keeps a position that lies on a stop from counting as one before it. */
const TOLERANCE = 0.000001;

/** The first of the evenly spaced stops after `x`, in pixels. */
export function nextDefaultTabStop(x: number, distance = DEFAULT_DISTANCE): TabStop {
  return { val: "start", pos: roundToStep(x + distance - (x % (distance - TOLERANCE)), 0.01) };
}

/** The last of them before `x`. */
export function prevDefaultTabStop(x: number, distance = DEFAULT_DISTANCE): TabStop {
  return { val: "start", pos: roundToStep(x - (x % (distance + TOLERANCE)), 0.01) };
}
