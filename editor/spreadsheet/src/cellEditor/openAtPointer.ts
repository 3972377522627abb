import { documentFocus } from "@zorvy/editor-shared";
import { formulaBarStore } from "./FormulaBarStore.ts";

/** Opens an edit of the active cell, with the caret where the pointer is in its text. */
export function openAtPointer({ clientX, clientY }: MouseEvent): void {
  if (!formulaBarStore.setEditMode("textComponent", { isAtPointer: true })) return;
  const place = document.caretPositionFromPoint(clientX, clientY);
  if (place && documentFocus.input?.contains(place.offsetNode)) {
    getSelection()?.collapse(place.offsetNode, place.offset);
  }
}
