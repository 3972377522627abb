import { err, ok, type Result, toError } from "@zorvy/utils";
import { type SpreadsheetModel, WorkbookDraft } from "@zorvy/workbook";
import type { InstructionCommand } from "./EditInstruction.ts";
import { executeInstruction } from "./executeInstruction.ts";

/** What has come of a command. */
export interface AppliedBundle {
  readonly model: SpreadsheetModel;
  readonly cmd: InstructionCommand;
  readonly rollback: InstructionCommand;
}

/** Makes the workbook that a command leads to. The given one stays as it is, whether that succeeds or not. */
export function applyBundle(model: SpreadsheetModel, cmd: InstructionCommand): Result<AppliedBundle, Error> {
  const draft = new WorkbookDraft(model);
  try {
    const rollbacks = cmd.bundle.map((instruction) => executeInstruction(draft, instruction));
    return ok({ model: draft.finish(), cmd, rollback: { ...cmd, bundle: rollbacks.reverse().flat() } });
  } catch (error) {
    return err(toError(error));
  }
}
