/** Rounds to a multiple of a step, without binary rounding errors: 0.1 + 0.2 gives exactly 0.3. */
export function roundToStep(value: number, step = 1, mode: "round" | "floor" | "ceil" = "round"): number {
  return Number((Math[mode](value / step) * step).toFixed(9));
}

/** Rounds to the nearest multiple of a step, halves up. */
export function roundToNearestStep(value: number, step = 1): number {
  return roundToStep(value, step, "round");
}
