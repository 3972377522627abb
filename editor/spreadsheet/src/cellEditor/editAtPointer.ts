import { documentFocus } from "@zorvy/editor-shared";
import { formulaBarStore } from "./FormulaBarStore.ts";
import { getSelectionOffsets } from "./textOffsets.ts";

/**
 * Begins an edit of the active cell, with the caret at the pointer. On touch screens the edit continues in the formula
 * bar, because the finger covers the cell.
 */
export function editAtPointer({ clientX, clientY }: MouseEvent, isTouch: boolean): void {
  if (!formulaBarStore.setEditMode("textComponent", { isAtPointer: true, fastenCell: !isTouch })) return;
  const place = document.caretPositionFromPoint(clientX, clientY);
  const { input } = documentFocus;
  if (place && input?.contains(place.offsetNode)) {
    getSelection()?.collapse(place.offsetNode, place.offset);
  }
  if (!isTouch) return;
  const caret = input && getSelectionOffsets(input);
  if (caret) formulaBarStore.setSelection(caret);
  document.querySelector<HTMLElement>(".zrv-formula-input [contenteditable]")?.focus();
  if (formulaBarStore.fastenCell) formulaBarStore.toggleFastenCell();
}
