import { type EditInstruction, SheetOp } from "@zorvy/instructions";
import { boundingRange, groupPathsBySheet, type Range, type RangePath, rangeOf } from "@zorvy/ranges";
import { findCellsToFit } from "@zorvy/sheet-operations";
import { groupBy } from "@zorvy/utils";

/** More ranges aren't useful to the user, so they are combined. */
const MAX_RANGES = 50;

/**
 * Returns the cells that some steps have changed, by sheet: inserted or deleted cells, otherwise written cells,
 * otherwise resized rows and columns. Consequences of the edit, such as adjusted formulas on another sheet, are
 * ignored.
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
    ranges.set(sheet, united.length > MAX_RANGES ? [boundingRange(united)!] : united);
  }
  return ranges;
}

const isShift = ({ t }: EditInstruction) => t === SheetOp.InsertCells || t === SheetOp.DeleteCells;

/** Merged ranges are stored as elements of the sheet. */
const isCellChange = (step: EditInstruction) =>
  step.t === SheetOp.UpdateCells ||
  ((step.t === SheetOp.InsertElement || step.t === SheetOp.DeleteElement) && step.path[2] === "mergeCells");

const isLineChange = ({ t }: EditInstruction) => t === SheetOp.UpdateColumns || t === SheetOp.UpdateRows;
