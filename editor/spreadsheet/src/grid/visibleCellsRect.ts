import type { AnchorRect } from "@zorvy/design-system/core";
import { documentFocus } from "@zorvy/editor-shared";
import { gridDataStore } from "./GridDataStore.ts";

/**
 * Returns the area of the window with the cells, without the headers. Pop-ups of cells stay within it, so that they
 * don't cover the toolbar.
 */
export function visibleCellsRect(): Required<AnchorRect> {
  const { x, y, width, height } = documentFocus.pane!.getBoundingClientRect();
  const { headerHeight } = gridDataStore;
  return { x, y: y + headerHeight, width, height: Math.max(height - headerHeight, 0) };
}
