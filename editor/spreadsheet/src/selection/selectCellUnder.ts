import { appStore, documentFocus } from "@zorvy/editor-shared";
import { pointerStore } from "../grid/PointerStore.ts";
import { selectionStore } from "./SelectionStore.ts";

/** Selects the cell under the pointer, for what is dropped there. Returns whether there is one that can take it. */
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
