import type { EditInstruction } from "@zorvy/instructions";
import { commandManager } from "../editing/CommandManager.ts";
import { othersEdits } from "../editing/OthersEdits.ts";

/** Changes the workbook as an edit of another user does, in a page that edits together with him. */
export function receive(...bundle: readonly EditInstruction[]): void {
  commandManager.emitter.once("afterModelChange", (change) => othersEdits.changed.fire(change));
  commandManager.applyInstructions(bundle, { skipAddToUndoManager: true });
}
