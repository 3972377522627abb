import { err, ok, type Result, toError } from "@zorvy/utils";
import { InvalidValueError, type SpreadsheetModel, WorkbookDraft } from "@zorvy/workbook";
import type { EditInstruction, InstructionCommand } from "../instruction/EditInstruction.ts";
import { executeInstruction } from "./executeInstruction.ts";
import { logFailure, logSstStateSnapshot } from "./logFailure.ts";
import { withSectionIds } from "./securedRanges.ts";

/** The result of applying a command. */
export interface AppliedBundle {
  readonly model: SpreadsheetModel;
  readonly cmd: InstructionCommand;
  readonly rollback: InstructionCommand;
}

/**
 * Returns the workbook that results from a command. The given one doesn't change, even if the command fails.
 * `isUserCommand` is logged with failures.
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

/** Instructions for single elements could remove a sheet without its entry in the workbook, or vice versa. */
function checkSheets(before: SpreadsheetModel, after: SpreadsheetModel): void {
  const countUnnamed = ({ workbook, worksheet }: SpreadsheetModel) => worksheet.length - workbook.sheets.sheet.length;
  if (!after.workbook.sheets.sheet.length || countUnnamed(after) !== countUnnamed(before)) {
    throw new InvalidValueError("A workbook has sheets, and names each of them");
  }
}
