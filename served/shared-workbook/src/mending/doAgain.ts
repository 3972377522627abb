import { type AppliedBundle, SheetOp } from "@zorvy/instructions";
import {
  buildClipboardRange,
  deleteCells,
  deleteSheet,
  InstructionContext,
  type SheetContext,
} from "@zorvy/sheet-operations";
import type { SpreadsheetModel } from "@zorvy/workbook";
import type { Cut, Deletion } from "../history/cutInTime.ts";

/** Deletes or cuts the same as its user has done in another workbook. Nothing where that can't be done in this one. */
export function doAgain(
  model: SpreadsheetModel,
  host: SheetContext,
  steps: readonly (Deletion | Cut)[],
): AppliedBundle | undefined {
  const context = new InstructionContext(model, host);
  const run = (step: Deletion | Cut) => {
    if (step.t === SheetOp.DeleteWorksheet) return deleteSheet(context, step.path[0]);
    if (step.t === SheetOp.DeleteCells) return deleteCells(context, step.path, step.md);
    const { srcPath, dstPath } = step.cutOptions;
    return buildClipboardRange(context, srcPath, dstPath, { cut: true });
  };
  return steps.every((step) => run(step).ok) ? context.finish() : undefined;
}
