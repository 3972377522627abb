import type { RangePath } from "@zorvy/ranges";
import { InstructionContext, keepUnlocked, type Refusal, requireUnlocked } from "@zorvy/sheet-operations";
import { ok, type Result } from "@zorvy/utils";
import { commandManager } from "./CommandManager.ts";
import { sheetContext } from "./PageSheetContext.ts";

type CellsEdit = (context: InstructionContext, paths: readonly RangePath[]) => Result<unknown, Refusal> | void;

/**
 * Changes cells in one undo step. If the operation isn't possible or the sheet locks one of the cells, the user sees
 * the reason. Returns whether the change was made.
 */
export function changeCells(actionName: string, paths: readonly RangePath[], edit: CellsEdit): boolean {
  return commandManager.change({ actionName }, (context) => editUnlocked(context, paths, edit))?.ok ?? false;
}

/** Whether `changeCells` would succeed. If not, the user sees the reason. Call it before asking for confirmation. */
export function canChangeCells(paths: readonly RangePath[], edit: CellsEdit): boolean {
  const answer = editUnlocked(new InstructionContext(commandManager.model, sheetContext), paths, edit);
  if (!answer.ok) commandManager.emitter.emit("refusal", answer.error);
  return answer.ok;
}

function editUnlocked(context: InstructionContext, paths: readonly RangePath[], edit: CellsEdit) {
  const allowed = requireUnlocked(context, paths);
  if (!allowed.ok) return allowed;
  const answer = edit(context, paths) ?? ok();
  if (answer.ok) keepUnlocked(context, paths);
  return answer;
}
