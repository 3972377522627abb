import {
  cellsOf,
  type EditInstruction,
  hasContent,
  mergeIndexOf,
  SheetOp,
  type UpdateCells,
} from "@zorvy/instructions";
import {
  type CellShift,
  fromSqref,
  limitRangeToGrid,
  type Range,
  rangeOf,
  ShiftAxis,
  spanOf,
  subtractRanges,
  tearsRange,
  transformRangeForCellShift,
  withSpan,
} from "@zorvy/ranges";
import type { SpreadsheetModel, WorkbookDraft, WorksheetNode } from "@zorvy/workbook";
import { VALUE } from "./CellFormats.ts";
import { isMergesOnly, withSeparateMerges } from "./overCells.ts";

/**
 * The cells that a user hides by merging them with the one in front. They hold nothing from then on, and what other users write there at the
 * same moment is lost to him, whoever comes first.
 */
export type HiddenCells = UpdateCells & {
  /** On which axis the cells that stay in sight lie in front of them. */
  readonly areHidden: ShiftAxis;
};

export function areHidden(step: EditInstruction): step is HiddenCells {
  return "areHidden" in step;
}

/** The cells that a step hides. */
export function hiddenBy(step: EditInstruction): readonly HiddenCells[] {
  return belowMerges(step, "mergedCellsToInsert");
}

/** Those that it shows again, as it takes merged cells apart. */
export function shownBy(step: EditInstruction): readonly HiddenCells[] {
  return belowMerges(step, "mergedCellsToDelete");
}

function belowMerges(
  step: EditInstruction,
  list: "mergedCellsToInsert" | "mergedCellsToDelete",
): readonly HiddenCells[] {
  if (step.t === SheetOp.InsertCells || step.t === SheetOp.DeleteCells) return [];
  return withSeparateMerges(step).flatMap((part) => {
    if (part.t !== SheetOp.UpdateCells) return [];
    const { t, path, [list]: merges = [] } = part;
    return fromSqref(merges.map(({ ref }) => ref)).flatMap((merge) => {
      const [top] = limitRangeToGrid(merge);
      return belowFirst(merge).map((range) => {
        const areHidden = range[0] === top ? ShiftAxis.X : ShiftAxis.Y;
        return { t, path: [path[0], ...range], rows: [], changed: VALUE, areHidden } as const;
      });
    });
  });
}

/** Merged cells take in what other users insert among them, and hide that, too. */
export function hiddenOverShift(target: HiddenCells, shift: CellShift): HiddenCells[] {
  const { path, areHidden: axis } = target;
  const [first, last] = spanOf(path, axis);
  const whole = withSpan(path, axis, [first - 1, last]);
  const moved = tearsRange(whole, shift) ? null : transformRangeForCellShift(whole, shift);
  if (!moved) return [];
  const [start, end] = spanOf(moved, axis);
  return start < end ? [{ ...target, path: withSpan(moved, axis, [start + 1, end]) }] : [];
}

/** Whether such cells still have to be emptied. Other users may have left no place for the merged range. */
export function areFilled({ model }: WorkbookDraft, { path }: HiddenCells): boolean {
  const sheet = model.worksheet[path[0]];
  const range = limitRangeToGrid(rangeOf(path));
  if (!sheet || !hasContent(sheet.sheetData, range)) return false;
  return !subtractRanges([range], hiddenIn(sheet, range)).length;
}

/** Whether a step would put something where merged cells hide it. */
export function isBelowMerge({ worksheet }: SpreadsheetModel, step: EditInstruction): boolean {
  if (step.t !== SheetOp.UpdateCells || isMergesOnly(step)) return false;
  const sheet = worksheet[step.path[0]];
  const hidden = sheet ? hiddenIn(sheet, rangeOf(step.path)) : [];
  return hidden.some((range) => hasContent(cellsOf(step.rows), range));
}

/** What the merged ranges hide that meet a range. */
function hiddenIn(sheet: WorksheetNode, range: Range): Range[] {
  return mergeIndexOf(sheet)
    .search(range)
    .flatMap((merge) => belowFirst(merge.range));
}

/** All cells of a merged range but the first one. */
export function belowFirst(merge: Range): Range[] {
  const [top, left] = limitRangeToGrid(merge);
  return subtractRanges([limitRangeToGrid(merge)], [[top, left, top, left]]);
}
