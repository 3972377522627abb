/*
 * Applies instructions without an undo entry and announces the model change through `remoteEdits`.
 * The one-time listener has to exist before the edit that triggers it.
 */
import type { EditInstruction } from "@zorvy/instructions";
import { commandManager } from "../editing/CommandManager.ts";
import { remoteEdits } from "../editing/RemoteEdits.ts";

/** Applies an edit of another user. */
export function receiveRemoteEdit(...bundle: readonly EditInstruction[]): void {
  commandManager.emitter.once("afterModelChange", (change) => remoteEdits.changed.fire(change));
  commandManager.applyInstructions(bundle, { skipAddToUndoManager: true });
}
