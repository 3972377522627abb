import { type EditInstruction, SheetOp } from "@zorvy/instructions";
import { boundingRange, groupPathsBySheet, type Range, type RangePath, rangeOf } from "@zorvy/ranges";
import { findCellsToFit } from "@zorvy/sheet-operations";
import { groupBy } from "@zorvy/utils";

/** Nobody looks through more ranges than that. */
const MOST_RANGES = 50;

/**
 * The cells that some steps are about, by their sheets: those that they insert or delete, or else those that they
 * write, or else the lines that get another size. What only follows from that, also on another sheet, counts less than
 * the edit itself or not at all.
 */
export function changedCells(steps: readonly EditInstruction[]): Map<number, readonly Range[]> {
  const paths = [isShift, isCellChange, isLineChange]
    .map((isOne) => steps.filter((step) => isOne(step) && !step.sideEffect))
    .find((found) => found.length)
    ?.flatMap((step): RangePath[] =>
      isShift(step) || isLineChange(step) ? [step.path as RangePath] : findCellsToFit([step]),
    );
  const ranges = new Map<number, readonly Range[]>();
  for (const [sheet, group] of groupBy(groupPathsBySheet(paths ?? []), ([sheet]) => sheet)) {
    const united = group.map(rangeOf);
    ranges.set(sheet, united.length > MOST_RANGES ? [boundingRange(united)!] : united);
  }
  return ranges;
}

const isShift = ({ t }: EditInstruction) => t === SheetOp.InsertCells || t === SheetOp.DeleteCells;

/** Merged ranges are elements of their sheet. */
const isCellChange = (step: EditInstruction) =>
  step.t === SheetOp.UpdateCells ||
  ((step.t === SheetOp.InsertElement || step.t === SheetOp.DeleteElement) && step.path[2] === "mergeCells");

const isLineChange = ({ t }: EditInstruction) => t === SheetOp.UpdateColumns || t === SheetOp.UpdateRows;
