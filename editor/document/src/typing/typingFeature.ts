/*
 * Connects the keys for deleting, breaking lines and inserting special characters to the functions
 * that carry them out, and hands these actions over together with three services as one feature.
 * Ordinary typed characters have no action here. The table holds no state: each entry only calls
 * an imported function.
 */
import type { Action, Feature } from "@zorvy/editor-shared";
import { WORD_MODIFIER } from "../selection/selectionFeature.ts";
import { editorTextInput } from "./EditorTextInput.ts";
import { deleteBackward, deleteForward, deleteWord } from "./handleDeletionKeys.ts";
import { handleEnterKey } from "./handleEnterKey.ts";
import { selectionLayers } from "./SelectionLayers.ts";
import { insertBreak, insertNoBreakHyphen, typeText } from "./typeText.ts";
import { undoRangeUnderlineLayer } from "./UndoRangeUnderlineLayer.ts";

/**
 * Marks each action as repeating and as an edit, so an action that shouldn't be both can't be
 * built with this. Callers wrap their function in an arrow, so arguments given to `run` never
 * reach it.
 */
function editingKey(name: string, keys: string[], run: () => unknown): Action {
  return { name, keys, repeats: true, edits: true, run };
}

/** Typing and deleting, and the display of the caret and the selection on the pages. */
export const typingFeature: Feature = {
  actions: [
    editingKey("deleteBackward", ["Backspace", "Shift+Backspace"], () => deleteBackward()),
    editingKey("deleteForward", ["Delete"], () => deleteForward()),
    editingKey("deleteWordBackward", [`${WORD_MODIFIER}Backspace`], () => deleteWord("left")),
    editingKey("deleteWordForward", [`${WORD_MODIFIER}Delete`], () => deleteWord("right")),
    editingKey("enter", ["Enter"], () => handleEnterKey()),
    editingKey("insertLineBreak", ["Shift+Enter"], () => insertBreak()),
    editingKey("insertNoBreakSpace", ["Mod+Shift+Space"], () => typeText("\u00a0")),
    editingKey("insertNoBreakHyphen", ["Mod+Shift+Minus"], () => insertNoBreakHyphen()),
  ],
  services: [editorTextInput, selectionLayers, undoRangeUnderlineLayer],
};
