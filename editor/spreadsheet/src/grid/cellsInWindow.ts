import type { AnchorRect } from "@zorvy/design-system/core";
import { documentFocus } from "@zorvy/editor-shared";
import { gridDataStore } from "./GridDataStore.ts";

/**
 * The part of the window in which cells are seen, below their headers. No pop-up of a cell leaves it, or it would cover
 * the toolbar.
 */
export function cellsInWindow(): Required<AnchorRect> {
  const { x, y, width, height } = documentFocus.pane!.getBoundingClientRect();
  const { headerHeight } = gridDataStore;
  return { x, y: y + headerHeight, width, height: Math.max(height - headerHeight, 0) };
}
