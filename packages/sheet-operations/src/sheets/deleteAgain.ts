import { type AppliedBundle, type Deletion, SheetOp } from "@zorvy/instructions";
import type { SpreadsheetModel } from "@zorvy/workbook";
import { InstructionContext } from "../context/InstructionContext.ts";
import type { SheetContext } from "../context/SheetContext.ts";
import { deleteCells } from "../shifts/shiftCells.ts";
import { deleteSheet } from "./sheets.ts";

/** Deletes sheets or cells as their user has done it in another workbook. Nothing where that can't be done in this one. */
export function deleteAgain(
  model: SpreadsheetModel,
  host: SheetContext,
  deletions: readonly Deletion[],
): AppliedBundle | undefined {
  const context = new InstructionContext(model, host);
  const isDone = deletions.every((step) => {
    const { path } = step;
    return (
      step.t === SheetOp.DeleteWorksheet ? deleteSheet(context, path[0]) : deleteCells(context, step.path, step.md)
    ).ok;
  });
  return isDone ? context.finish() : undefined;
}
