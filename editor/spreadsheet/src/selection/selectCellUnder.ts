import { appStore, documentFocus } from "@zorvy/editor-shared";
import { pointerStore } from "../grid/PointerStore.ts";
import { selectionStore } from "./SelectionStore.ts";

/**
 * Selects the cell under the pointer as the target of dropped content. Returns whether there is a cell that can be
 * edited.
 */
export function selectCellUnder({ target, clientX, clientY }: MouseEvent): boolean {
  const { pane } = documentFocus;
  if (!pane?.contains(target as Node) || appStore.isReadonly) return false;
  const { left, top } = pane.getBoundingClientRect();
  pointerStore.setPosition({ x: clientX - left, y: clientY - top });
  const { row, column } = pointerStore.hovered!;
  if (row < 0 || column < 0) return false;
  selectionStore.updateSelection([row, column, row, column], { activeCell: [row, column] });
  return true;
}
