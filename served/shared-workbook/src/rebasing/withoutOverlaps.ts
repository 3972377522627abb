/*
 * Filters the merges that an update of cells would insert against those that its sheet already
 * has, and returns the step itself if it inserts none.
 */
import type { UpdateCells } from "@zorvy/instructions";
import { fromA1Text, fromSqref, RangeIndex } from "@zorvy/ranges";
import type { WorkbookDraft } from "@zorvy/workbook";

/** The instruction without the merged ranges that it would put over others. */
export function withoutOverlaps<Step extends UpdateCells>({ model }: WorkbookDraft, step: Step): Step {
  const { path, mergedCellsToInsert: inserted, mergedCellsToDelete: deleted = [] } = step;
  if (!inserted?.length) return step;
  // Ranges that the same step deletes don't count as taken, so it can replace a merge by an
  // overlapping one.
  const gone = new Set(deleted.map(({ ref }) => ref));
  const staying = model.worksheet[path[0]]!.mergeCells.mergeCell.flatMap(({ ref = "" }) =>
    gone.has(ref) ? [] : fromSqref(ref),
  );
  const taken = new RangeIndex(staying.map((range) => [range, range]));
  return { ...step, mergedCellsToInsert: inserted.filter(({ ref }) => !taken.meets(fromA1Text(ref)!)) };
}
