import type { CommandHistory } from "@zorvy/editor-shared";
import { commandManager } from "../editing/CommandManager.ts";
import { formulaBarStore } from "./FormulaBarStore.ts";

const current = () => (formulaBarStore.isEditing ? formulaBarStore : commandManager);

/** Undo and redo of the edited text during an edit, and of the workbook otherwise. */
export const cellHistory: CommandHistory = {
  get emitter() {
    return commandManager.emitter;
  },
  get isEGWalkerCommandManager() {
    return commandManager.isEGWalkerCommandManager;
  },
  get canUndo() {
    return current().canUndo;
  },
  get canRedo() {
    return current().canRedo;
  },
  get currentPoint() {
    return commandManager.currentPoint;
  },
  undo: () => current().undo(),
  redo: () => current().redo(),
  finishGrouping: () => commandManager.finishGrouping(),
};
