/*
 * Replays a user's deletions and cuts on another model, in the given order and through one shared
 * context, so the result is a single bundle or nothing.
 */
import { type AppliedBundle, SheetOp } from "@zorvy/instructions";
import type { Cut, Deletion } from "@zorvy/instructions/shared";
import type { SpreadsheetModel } from "@zorvy/workbook";
import { buildClipboardRange } from "../clipboard/buildClipboardRange.ts";
import { InstructionContext } from "../context/InstructionContext.ts";
import type { SheetContext } from "../context/SheetContext.ts";
import { deleteCells } from "../shifts/shiftCells.ts";
import { deleteSheet } from "./sheets.ts";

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
    // Only a cut is left here, because both kinds of deletion have returned above.
    return buildClipboardRange(context, srcPath, dstPath, { cut: true });
  };
  // `every` stops at the first refused step. The steps before it are then not returned either,
  // since `finish` is only called when all succeed.
  return steps.every((step) => run(step).ok) ? context.finish() : undefined;
}
