import { VError } from "@zorvy/utils";
import type { WorkbookDraft } from "@zorvy/workbook";
import type { EditInstruction } from "../instruction/EditInstruction.ts";
import { runUpdateColumns } from "./columns.ts";
import { runAddElement, runDeleteElement, runMoveElement, runUpdateElement } from "./elements.ts";
import { runUpdateRows } from "./rows.ts";
import { runShiftCells } from "./runShiftCells.ts";
import { runUpdateCells } from "./runUpdateCells.ts";
import { executeSpreadsheetSecured } from "./securedRanges.ts";
import { addWorksheet, deleteWorksheet, moveWorksheet } from "./worksheets.ts";

/** Changes a draft, and answers the instructions that take the change back. After it has thrown, the draft is of no use. */
export function executeInstruction(draft: WorkbookDraft, instruction: EditInstruction): EditInstruction[] {
  // It is going to be sent, and must then say what it says now.
  draft.freeze(instruction);
  const marks = { rollback: true, ...(instruction.sideEffect && { sideEffect: true }) };
  return executeSpreadsheetSecured(draft, instruction, () => run(draft, instruction)).map((step) => ({
    ...step,
    ...marks,
  }));
}

function run(draft: WorkbookDraft, instruction: EditInstruction): EditInstruction[] {
  switch (instruction.t) {
    case "ue":
      return runUpdateElement(draft, instruction);
    case "ie":
      return runAddElement(draft, instruction);
    case "de":
      return runDeleteElement(draft, instruction);
    case "me":
      return runMoveElement(draft, instruction);
    case "uc":
      return runUpdateCells(draft, instruction);
    case "ac":
    case "dc":
      return runShiftCells(draft, instruction);
    case "ucolp":
      return runUpdateColumns(draft, instruction);
    case "urowp":
      return runUpdateRows(draft, instruction);
    case "aw":
      return addWorksheet(draft, instruction);
    case "dw":
      return deleteWorksheet(draft, instruction);
    case "uwid":
      return moveWorksheet(draft, instruction);
    default:
      throw new VError("Instruction type is not supported: {t}", {
        additional: { t: (instruction as EditInstruction).t },
      });
  }
}
