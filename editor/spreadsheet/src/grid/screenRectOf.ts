import type { AnchorRect } from "@zorvy/design-system/core";
import { documentFocus } from "@zorvy/editor-shared";
import type { Box } from "@zorvy/graphics";
import { getRangeRect } from "@zorvy/grid";
import type { Range } from "@zorvy/ranges";
import { clamp } from "@zorvy/utils";
import { gridDataStore } from "./GridDataStore.ts";
import { panesStore } from "./PanesStore.ts";
import { scrollStore } from "./ScrollStore.ts";

/** Returns the position of a range in the window, as the anchor of a pop-up. */
export function screenRectOf(range: Range): AnchorRect {
  const { left, top } = documentFocus.pane!.getBoundingClientRect();
  const { x, y, ...size } = gridRectOf(range);
  return { x: left + x, y: top + y, ...size };
}

/** Returns the position of a range in the grid. A range that is scrolled away is clamped to the edge of its pane. */
export function gridRectOf(range: Range): Box {
  const pane = panesStore.getPaneByPath([range[0], range[1]]) ?? panesStore.panes.at(-1)!;
  const { zoom } = scrollStore;
  const box = getRangeRect(range, gridDataStore.geometry);
  const across = (x: number) => pane.x + clamp((x - pane.origin.x) * zoom, 0, pane.width);
  const down = (y: number) => pane.y + clamp((y - pane.origin.y) * zoom, 0, pane.height);
  const [x, y] = [across(box.x), down(box.y)];
  return { x, y, width: across(box.x + box.width) - x, height: down(box.y + box.height) - y };
}
