import { SheetOp } from "@zorvy/instructions";
import {
  markWholeRowsAndColumns,
  type RangePath,
  rangeOf,
  ShiftAxis,
  spanLength,
  spanOf,
  transformRangeForCellShift,
  withSpan,
} from "@zorvy/ranges";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { refuse } from "../context/refuse.ts";
import { insertCells, mergesSplitBy } from "../shifts/shiftCells.ts";
import { buildClipboardRange } from "./buildClipboardRange.ts";

/**
 * Inserts cells for a copy of a range at the first cell of another range, and returns the pasted range. `axis` is the
 * direction in which existing cells move.
 */
export function insertCopiedCells(
  context: InstructionContext,
  srcPath: RangePath,
  dstPath: RangePath,
  axis: ShiftAxis,
) {
  let target = dstPath;
  for (const side of [ShiftAxis.X, ShiftAxis.Y]) {
    const [first] = spanOf(dstPath, side);
    target = withSpan(target, side, [first, first + spanLength(spanOf(srcPath, side)) - 1]);
  }
  target = [target[0], ...markWholeRowsAndColumns(rangeOf(target))];
  const source = transformRangeForCellShift(srcPath, { t: SheetOp.InsertCells, path: target, md: axis });
  // The cells would be inserted in the middle of the copied range.
  if (!source || spanLength(spanOf(source, axis)) !== spanLength(spanOf(srcPath, axis)))
    return refuse("selections-overlap");
  if (mergesSplitBy(context.worksheet(target[0]), "insert", target, axis).length) return refuse("tears-merge");
  const inserted = insertCells(context, target, axis);
  return inserted.ok ? buildClipboardRange(context, source, target) : inserted;
}
