/*
 * Works out which ranges a bundle merges, and whether merges present in the sheet stand in their
 * way. Both questions read the merge lists of steps through one helper, which turns each ref into
 * a path that starts with the sheet index. The second question takes a list of such paths, and
 * answers false for an empty one.
 */
import { containsRange, fromSqref, limitRangeToGrid, RangeIndex, type RangePath, rangeOf } from "@zorvy/ranges";
import type { SpreadsheetModel } from "@zorvy/workbook";
import type { EditInstruction } from "../instruction/EditInstruction.ts";
import { SheetOp } from "../instruction/SheetOp.ts";
import { isMergesOnly, withSeparateMerges } from "../rebasing/overCells.ts";
import { isElementInstruction } from "../rebasing/overElements.ts";

/** The ranges that an edit is there to merge. Nothing of one that also writes beside them, as who pastes merged cells does. */
export function mergedBy(bundle: readonly EditInstruction[]): readonly RangePath[] {
  const steps = bundle.flatMap(withSeparateMerges).filter((step) => !step.sideEffect);
  const merged = steps.flatMap((step) => mergesIn(step, "mergedCellsToInsert"));
  const isInside = ([sheet, ...range]: RangePath) =>
    merged.some((merge) => merge[0] === sheet && containsRange(rangeOf(merge), limitRangeToGrid(range)));
  // A single step that fails this empties the whole result. With rows 1 to 3 merged, a write to
  // row 2 within the merged columns passes, but one that reaches row 4 doesn't, unless it only
  // concerns merges.
  const isMerging = steps.every((step) =>
    step.t === SheetOp.UpdateCells ? isMergesOnly(step) || isInside(step.path) : isElementInstruction(step),
  );
  return isMerging ? merged : [];
}

/** Whether others have merged some of the cells that an edit is there to merge with different ones. */
export function mergesInVain(
  { worksheet }: SpreadsheetModel,
  bundle: readonly EditInstruction[],
  merged: readonly RangePath[],
): boolean {
  if (!merged.length) return false;
  const split = bundle.flatMap(withSeparateMerges).flatMap((step) => mergesIn(step, "mergedCellsToDelete"));
  const [wanted, gone] = [merged, split].map((paths) => new Set(paths.map(String)));
  return merged.some(([sheet, ...range]) => {
    const present = worksheet[sheet]?.mergeCells.mergeCell.flatMap(({ ref }) => fromSqref(ref)) ?? [];
    const staying = present.filter((other) => {
      // Paths are compared as text such as "0,1,1,2,2", since a Set compares arrays by identity. A
      // present merge equal to a wanted one is therefore no obstacle.
      const path = `${[sheet, ...other]}`;
      return !gone!.has(path) && !wanted!.has(path);
    });
    return new RangeIndex(staying.map((other) => [other, other])).meets(range);
  });
}

function mergesIn(step: EditInstruction, list: "mergedCellsToInsert" | "mergedCellsToDelete"): RangePath[] {
  if (step.t !== SheetOp.UpdateCells) return [];
  const { path, [list]: merges = [] } = step;
  return merges.flatMap(({ ref }) => fromSqref(ref).map((range): RangePath => [path[0], ...range]));
}
