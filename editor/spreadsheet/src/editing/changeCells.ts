import type { RangePath } from "@zorvy/ranges";
import { type InstructionContext, type Refusal, requireUnlocked } from "@zorvy/sheet-operations";
import { ok, type Result } from "@zorvy/utils";
import { commandManager } from "./CommandManager.ts";

/**
 * Changes cells as one step of undo. The user is told why when the operation can't be done, or the sheet locks one of the
 * cells. Returns whether it was done.
 */
export function changeCells(
  actionName: string,
  paths: readonly RangePath[],
  edit: (context: InstructionContext, paths: readonly RangePath[]) => Result<unknown, Refusal> | void,
): boolean {
  const answer = commandManager.change({ actionName }, (context): Result<unknown, Refusal> => {
    const allowed = requireUnlocked(context, paths);
    return allowed.ok ? (edit(context, paths) ?? ok()) : allowed;
  });
  return answer?.ok ?? false;
}
