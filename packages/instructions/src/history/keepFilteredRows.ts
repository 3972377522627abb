import { fromA1Text, type RangePath, rangeOf, ShiftAxis, toA1Text } from "@zorvy/ranges";
import type { SpreadsheetModel, WorkbookDraft } from "@zorvy/workbook";
import { cellsAfterStep } from "../instruction/cellsAfterStep.ts";
import type { EditInstruction } from "../instruction/EditInstruction.ts";
import { SheetOp } from "../instruction/SheetOp.ts";
import { sheetsBehind } from "./joinNotes.ts";

/**
 * Whoever deletes rows of a sheet's filter says where that ends then, and may not know of those that others have inserted just before its end.
 * Yields what leaves these in it.
 */
export function* keepFilteredRows(
  before: SpreadsheetModel,
  draft: WorkbookDraft,
  steps: readonly EditInstruction[],
): Generator<EditInstruction> {
  for (const [at, { autoFilter }, old] of sheetsBehind(before, draft)) {
    const [range, former] = [autoFilter.ref, old?.autoFilter.ref].map((ref = "") => fromA1Text(ref));
    const shifts = steps.filter((step) => isShiftOfRows(step) && step.path[0] === at);
    if (!range || !former || !shifts.length || shifts.some(({ t }) => t !== SheetOp.DeleteCells)) continue;
    const path: RangePath = [before.worksheet.indexOf(old), ...former];
    const carried = steps.reduce((place: RangePath | null, step) => place && cellsAfterStep(place, step), path);
    if (carried?.[0] !== at || carried[1] !== range[0] || carried[3] <= range[2]) continue;
    yield {
      t: SheetOp.UpdateElement,
      path: ["worksheet", at, "autoFilter"],
      prop: "ref",
      v: toA1Text(rangeOf(carried)),
    };
  }
}

function isShiftOfRows(step: EditInstruction): boolean {
  return (step.t === SheetOp.InsertCells || step.t === SheetOp.DeleteCells) && step.md === ShiftAxis.Y;
}
