/*
 * Runs one instruction on a draft and returns its undo steps. The instruction is frozen first,
 * then `executeSpreadsheetSecured` receives the actual edit as a callback, and finally the steps
 * that it returns are marked. The edit itself is chosen by `t` alone and delegated to the function
 * for that operation, which changes the draft in place.
 */
import { VError } from "@zorvy/utils";
import type { WorkbookDraft } from "@zorvy/workbook";
import type { EditInstruction } from "../instruction/EditInstruction.ts";
import { SheetOp } from "../instruction/SheetOp.ts";
import { updateColumns } from "./columns.ts";
import { runAddElement, runDeleteElement, runMoveElement, runUpdateElement } from "./elements.ts";
import { runUpdateRows } from "./rows.ts";
import { runShiftCells } from "./runShiftCells.ts";
import { runUpdateCells } from "./runUpdateCells.ts";
import { executeSpreadsheetSecured } from "./securedRanges.ts";
import { addWorksheet, deleteWorksheet, moveWorksheet } from "./worksheets.ts";

/** Changes a draft. Returns the instructions that undo the change. If this throws, the draft must be discarded. */
export function executeInstruction(draft: WorkbookDraft, instruction: EditInstruction): EditInstruction[] {
  // The instruction will be sent later, so its content must not change with the draft.
  draft.freeze(instruction);
  // The marks are spread last, so they win over equal fields of a step. `sideEffect` is absent,
  // not `false`, if the instruction doesn't have it.
  const marks = {
    rollback: true,
    ...(instruction.sideEffect && { sideEffect: true }),
  };
  return executeSpreadsheetSecured(draft, instruction, () => run(draft, instruction)).map((step) => ({
    ...step,
    ...marks,
  }));
}

/**
 * The functions called here return unmarked steps; the marks are added by the caller.
 */
function run(draft: WorkbookDraft, instruction: EditInstruction): EditInstruction[] {
  switch (instruction.t) {
    case SheetOp.UpdateElement:
      return runUpdateElement(draft, instruction);
    case SheetOp.InsertElement:
      return runAddElement(draft, instruction);
    case SheetOp.DeleteElement:
      return runDeleteElement(draft, instruction);
    case SheetOp.MoveElement:
      return runMoveElement(draft, instruction);
    case SheetOp.UpdateCells:
      return runUpdateCells(draft, instruction);
    // Both directions share one function, since each is the undo of the other.
    case SheetOp.InsertCells:
    case SheetOp.DeleteCells:
      return runShiftCells(draft, instruction);
    case SheetOp.UpdateColumns:
      return updateColumns(draft, instruction);
    case SheetOp.UpdateRows:
      return runUpdateRows(draft, instruction);
    case SheetOp.AddWorksheet:
      return addWorksheet(draft, instruction);
    case SheetOp.DeleteWorksheet:
      return deleteWorksheet(draft, instruction);
    case SheetOp.MoveWorksheet:
      return moveWorksheet(draft, instruction);
    default:
      // Throwing matters here: an empty list would look like a successful edit that has nothing to
      // undo.
      throw new VError("Instruction type is not supported: {t}", {
        additional: { t: (instruction as EditInstruction).t },
      });
  }
}
