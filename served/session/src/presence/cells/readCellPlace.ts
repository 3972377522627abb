import type { CellPath, RangePath } from "@zorvy/ranges";
import type { SharedSelection } from "@zorvy/session-client";

/** A place in a workbook as it comes from elsewhere. Nothing if it has none of the usual form. */
export function readCellPlace({ path, selection, multiselection }: SharedSelection = {}) {
  if (!isPath<CellPath>(path, 3) || !isPath<RangePath>(selection, 5)) return undefined;
  const ranges = Array.isArray(multiselection) ? multiselection.filter((range) => isPath<RangePath>(range, 5)) : [];
  return { path, selection, ...(ranges.length && { multiselection: ranges }), timestamp: Date.now() };
}

function isPath<Path extends readonly number[]>(value: unknown, length: number): value is Path {
  return (
    Array.isArray(value) && value.length === length && value.every((step) => Number.isSafeInteger(step) && step >= -1)
  );
}
