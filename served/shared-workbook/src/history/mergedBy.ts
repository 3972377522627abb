import { type EditInstruction, mergeIndexOf, SheetOp } from "@zorvy/instructions";
import { containsRange, fromSqref, limitRangeToGrid, RangeIndex, type RangePath, rangeOf } from "@zorvy/ranges";
import type { SpreadsheetModel } from "@zorvy/workbook";
import { isCellMove } from "../rebasing/cellMoves.ts";
import { isCutting } from "../rebasing/cutCells.ts";
import { isMergesOnly, withSeparateMerges } from "../rebasing/overCells.ts";
import { isElementInstruction } from "../rebasing/overElements.ts";
import { isSorting } from "../rebasing/overSorting.ts";
import type { Reason } from "../rebasing/Reason.ts";
import { contentBetween, takesOnly } from "./shownContent.ts";

/** The ranges that an edit is there to merge. Nothing of one that also writes beside them, as who pastes merged cells does. */
export function mergedBy(bundle: readonly EditInstruction[]): readonly RangePath[] {
  const steps = bundle.flatMap(withSeparateMerges).filter((step) => !step.sideEffect);
  const merged = steps.flatMap((step) => mergesIn(step, "mergedCellsToInsert"));
  const isInside = ([sheet, ...range]: RangePath) =>
    merged.some((merge) => merge[0] === sheet && containsRange(rangeOf(merge), limitRangeToGrid(range)));
  const isMerging = steps.every((step) =>
    step.t === SheetOp.UpdateCells ? isMergesOnly(step) || isInside(step.path) : isElementInstruction(step),
  );
  return isMerging ? merged : [];
}

/** Whether other users have merged some of the cells that an edit is there to merge with different ones. */
export function mergesInVain({ worksheet }: SpreadsheetModel, bundle: readonly EditInstruction[]): boolean {
  const merged = mergedBy(bundle);
  if (!merged.length) return false;
  const split = bundle.flatMap(withSeparateMerges).flatMap((step) => mergesIn(step, "mergedCellsToDelete"));
  const known = new Set([...merged, ...split].map(String));
  return merged.some(([sheet, ...range]) => {
    const present = worksheet[sheet]?.mergeCells.mergeCell.flatMap(({ ref }) => fromSqref(ref)) ?? [];
    const staying = present.filter((other) => !known.has(`${[sheet, ...other]}`));
    return new RangeIndex(staying.map((other) => [other, other])).meets(range);
  });
}

/** Whether an edit that was there to merge cells would empty some and leave them apart, once other users have parted them. */
export function emptiesInVain(
  [wanted, left]: readonly (readonly EditInstruction[])[],
  before: SpreadsheetModel,
  after: SpreadsheetModel,
): boolean {
  return mergedBy(left!).length < mergedBy(wanted!).length && !takesOnly(contentBetween(before, after));
}

/** Whether an edit takes cells away from their neighbours. */
export function partsNeighbours({ bundle }: Reason): boolean {
  return bundle.some(
    (step) =>
      isSorting(step) || isCellMove(step) || (step.t === SheetOp.UpdateCells && !!(step.cutOptions ?? step.cutBack)),
  );
}

/** Whether cells that are to go elsewhere, or rows that are to be sorted, would leave a part of a merged range behind. */
export function tearsMerge({ worksheet }: SpreadsheetModel, step: EditInstruction): boolean {
  const sorted = isSorting(step) ? [step.path] : [];
  const leaving = isCutting(step) ? step.taken.moves.map(({ srcPath }) => srcPath) : sorted;
  return leaving.some(([sheet, ...area]) => {
    const merges = worksheet[sheet] ? mergeIndexOf(worksheet[sheet]).search(area) : [];
    return merges.some(({ range }) => (sorted.length ? range[0] !== range[2] : !containsRange(area, range)));
  });
}

function mergesIn(step: EditInstruction, list: "mergedCellsToInsert" | "mergedCellsToDelete"): RangePath[] {
  if (step.t !== SheetOp.UpdateCells) return [];
  const { path, [list]: merges = [] } = step;
  return merges.flatMap(({ ref }) => fromSqref(ref).map((range): RangePath => [path[0], ...range]));
}
