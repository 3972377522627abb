/*
 * Checks the form of a received selection before the grid uses it, and stamps it with the time of
 * receipt.
 */
import type { CellPath, RangePath } from "@zorvy/ranges";
import type { SharedSelection } from "@zorvy/session-client";

/** Validates a received selection in a workbook. Returns `undefined` if it is malformed. */
export function parseCellSelection({ path, selection, multiselection }: SharedSelection = {}) {
  if (!isPath<CellPath>(path, 3) || !isPath<RangePath>(selection, 5)) return undefined;
  // Malformed extra ranges are dropped one by one. If none is left, the property is omitted.
  const ranges = Array.isArray(multiselection) ? multiselection.filter((range) => isPath<RangePath>(range, 5)) : [];
  return { path, selection, ...(ranges.length && { multiselection: ranges }), timestamp: Date.now() };
}

function isPath<Path extends readonly number[]>(value: unknown, length: number): value is Path {
  return (
    Array.isArray(value) && value.length === length && value.every((step) => Number.isSafeInteger(step) && step >= -1)
  );
}
