/*
 * Compares the cache ids of the pivot tables on all sheets with the workbook's caches, and removes
 * those without a match.
 */
import type { InstructionContext } from "../context/InstructionContext.ts";

/** Removes the caches that no pivot table uses any more. */
export function removeUnusedPivotCaches(context: InstructionContext): void {
  const { worksheet, workbook } = context.model;
  const used = new Set(worksheet.flatMap((sheet) => sheet?.pivotTables.map(({ cacheId }) => cacheId) ?? []));
  const caches = workbook.pivotCaches?.pivotCache ?? [];
  const unused = caches.flatMap(({ cacheId }, index) => (used.has(cacheId) ? [] : [index]));
  if (unused.length && unused.length === caches.length) {
    context.update(["workbook"], "pivotCaches");
    return;
  }
  // Goes from the highest index down, so that a removal doesn't shift the indexes that are still
  // to be removed.
  for (const index of unused.reverse()) context.remove(["workbook", "pivotCaches", "pivotCache", index]);
}
