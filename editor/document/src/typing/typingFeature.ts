import { toastStore } from "@zorvy/design-system/core";
import type { Action, Feature } from "@zorvy/editor-shared";
import { Initable, service } from "@zorvy/signals";
import { commandManager } from "../editing/CommandManager.ts";
import { BY_WORD } from "../selection/selectionFeature.ts";
import { deleteBackward, deleteForward, deleteWord } from "./deleteText.ts";
import { editorTextInput } from "./EditorTextInput.ts";
import { t } from "./messages.ts";
import { insertBreak, insertNoBreakHyphen, typeText } from "./typeText.ts";
import { undoRangeUnderlineLayer } from "./UndoRangeUnderlineLayer.ts";

function editingKey(name: string, keys: string[], run: () => unknown): Action {
  return { name, keys, repeats: true, edits: true, run };
}

const undo: Action = {
  ...editingKey("undo", ["Mod+KeyZ"], () => commandManager.undo()),
  label: t("undo"),
  icon: "undo",
  isEnabled: () => commandManager.canUndo,
};

const redo: Action = {
  ...editingKey("redo", ["Mod+KeyY", "Mod+Shift+KeyZ"], () => commandManager.redo()),
  label: t("redo"),
  icon: "redo",
  isEnabled: () => commandManager.canRedo,
};

/** Tells the user of a command that has failed and was taken back. */
class FailureNotice extends Initable {
  override init(): void {
    super.init();
    commandManager.emitter.subscribe("failure", () => {
      toastStore.create({ id: "command-failed", feedback: "danger", title: t("failed"), children: t("unchanged") });
    });
  }
}

/** Typing, deleting, and taking it back. */
export const typingFeature: Feature = {
  actions: [
    undo,
    redo,
    editingKey("deleteBackward", ["Backspace", "Shift+Backspace"], () => deleteBackward()),
    editingKey("deleteForward", ["Delete"], () => deleteForward()),
    editingKey("deleteWordBackward", [`${BY_WORD}Backspace`], () => deleteWord("left")),
    editingKey("deleteWordForward", [`${BY_WORD}Delete`], () => deleteWord("right")),
    editingKey("insertLineBreak", ["Shift+Enter"], () => insertBreak()),
    editingKey("insertNoBreakSpace", ["Mod+Shift+Space"], () => typeText("\u00a0")),
    editingKey("insertNoBreakHyphen", ["Mod+Shift+Minus"], () => insertNoBreakHyphen()),
  ],
  menus: { edit: [{ order: 10, entries: [undo, redo] }] },
  toolbar: [{ order: 10, entries: [undo, redo] }],
  services: [editorTextInput, service(FailureNotice), undoRangeUnderlineLayer],
};
