import type { SpreadsheetModel } from "@zorvy/workbook";
import type { AppliedBundle } from "../execution/applyBundle.ts";
import type { InstructionCommand } from "../instruction/EditInstruction.ts";
import type { Reason } from "../rebasing/Reason.ts";
import { type KeptInstruction, keep } from "./namedItems.ts";

/** What others have done, as it is behind an own edit that was made again on top of it. */
export interface ReasonBehind extends Reason {
  /** The edit, by the rollback that it had when it was first made. */
  readonly edit: InstructionCommand;
  /** Leads back from the edit as it is now, to what the others have left below it. */
  readonly getWayBack: () => readonly KeptInstruction[];
  /** The same as it was in front of the edit. */
  readonly before: Reason;
}

/** What takes back an edit, in a form that can wait. */
export function wayBackOf(before: SpreadsheetModel, { model, rollback }: AppliedBundle): readonly KeptInstruction[] {
  return rollback.bundle.map((instruction) => keep(instruction, [before, model]));
}

/**
 * Returns the way back over own edits, newest first, and what others have done as it is there. Returns nothing unless all of them
 * were made again on top of that.
 */
export function goBack(
  edits: readonly InstructionCommand[],
  reason: Reason,
): { wayBack: readonly KeptInstruction[]; reason: Reason } | undefined {
  if (!edits.length) return undefined;
  const wayBack: KeptInstruction[] = [];
  for (const edit of edits) {
    while (isBehind(reason) && reason.edit !== edit) reason = reason.before;
    if (!isBehind(reason)) return undefined;
    for (const step of reason.getWayBack()) wayBack.push(step);
    reason = reason.before;
  }
  return { wayBack, reason };
}

function isBehind(reason: Reason): reason is ReasonBehind {
  return "edit" in reason;
}
