/*
 * Applies instructions without an undo entry and passes the model change to `othersEdits`. The
 * one-time listener must be registered before the edit is applied.
 */
import type { EditInstruction } from "@zorvy/instructions";
import { commandManager } from "../editing/CommandManager.ts";
import { othersEdits } from "../editing/OthersEdits.ts";

/** Applies an edit of another user. */
export function receive(...bundle: readonly EditInstruction[]): void {
  commandManager.emitter.once("afterModelChange", (change) => othersEdits.changed.fire(change));
  commandManager.applyInstructions(bundle, { skipAddToUndoManager: true });
}
