import { err, ok, type Result, toError } from "@zorvy/utils";
import { type SpreadsheetModel, UnsoundValueError, WorkbookDraft } from "@zorvy/workbook";
import type { EditInstruction, InstructionCommand } from "../instruction/EditInstruction.ts";
import { executeInstruction } from "./executeInstruction.ts";
import { logFailure, logSstStateSnapshot } from "./logFailure.ts";
import { withSectionIds } from "./securedRanges.ts";

/** What has come of a command. */
export interface AppliedBundle {
  readonly model: SpreadsheetModel;
  readonly cmd: InstructionCommand;
  readonly rollback: InstructionCommand;
}

/**
 * Makes the workbook that a command leads to. The given one stays as it is, whether that succeeds or not. The log says
 * of a failed command whether it was the user's own.
 */
export function applyBundle(
  model: SpreadsheetModel,
  cmd: InstructionCommand,
  isUserCommand?: boolean,
): Result<AppliedBundle, Error> {
  const draft = new WorkbookDraft(model);
  const bundle: EditInstruction[] = [];
  const rollbacks: EditInstruction[][] = [];
  let running: EditInstruction | undefined;
  try {
    for (const instruction of cmd.bundle) {
      running = instruction;
      bundle.push(withSectionIds(draft.model, instruction));
      rollbacks.push(executeInstruction(draft, instruction));
    }
    running = undefined;
    checkSheets(model, draft.model);
  } catch (error) {
    logFailure(error, cmd, running, isUserCommand);
    void logSstStateSnapshot(model.sst, cmd.bundleId);
    return err(toError(error));
  }
  return ok({
    model: draft.finish(),
    cmd: { ...cmd, bundle },
    rollback: { ...cmd, bundle: rollbacks.reverse().flat() },
  });
}

/** Instructions for single elements could take away a sheet, or only what the workbook says of it. */
function checkSheets(before: SpreadsheetModel, after: SpreadsheetModel): void {
  const countUnnamed = ({ workbook, worksheet }: SpreadsheetModel) => worksheet.length - workbook.sheets.sheet.length;
  if (!after.workbook.sheets.sheet.length || countUnnamed(after) !== countUnnamed(before)) {
    throw new UnsoundValueError("A workbook has sheets, and names each of them");
  }
}
