import { clamp } from "@zorvy/utils";

/** Four times what other programs allow a table. Each column that a cell covers is a node of the model. */
const MOST_COLUMNS = 255;

/** The number of columns that a cell covers, whatever its file says. */
export function soundSpan(gridSpan: number | undefined): number {
  return clamp(Math.round(gridSpan ?? 1) || 1, 1, MOST_COLUMNS);
}

/** The number of columns that a row leaves empty before its first cell or behind its last, whatever its file says. */
export function soundGap(columns: number | undefined): number {
  return clamp(Math.round(columns ?? 0), 0, MOST_COLUMNS);
}
