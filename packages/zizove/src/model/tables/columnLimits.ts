import { clamp } from "@zorvy/utils";

/**
 * Maximum number of columns that a cell can cover, four times the limit of other programs. Each of them needs a node in
 * the model.
 */
const MAX_COLUMNS = 255;

/** Returns the number of columns that a cell covers, limited to a valid range. */
export function limitColumnSpan(gridSpan: number | undefined): number {
  return clamp(Math.round(gridSpan ?? 1) || 1, 1, MAX_COLUMNS);
}

/** Returns the number of columns that a row leaves empty at its start or end, limited to a valid range. */
export function limitColumnGap(columns: number | undefined): number {
  return clamp(Math.round(columns ?? 0), 0, MAX_COLUMNS);
}
