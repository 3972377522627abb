import type { Box, DrawingContext } from "@zorvy/graphics";
import type { Pane } from "../geometry/layOutPanes.ts";
import { gridColors } from "../scene/gridColors.ts";
import type { SceneNode } from "../scene/SceneGraph.ts";

const Z_INDEX = 40;
const RADIUS = 3;

/**
 * Darkens the button of a list, or the chip that has one, while the pointer is on it. `box` is its place on the sheet.
 */
export function listMarkerNodes(box: Box & { readonly isChip: boolean }, { origin }: Pane): SceneNode[] {
  const { width, height, isChip } = box;
  const [x, y] = [box.x - origin.x, box.y - origin.y];
  const renderer = (context: DrawingContext) => {
    context.fillStyle = gridColors.LIST_HOVER_MASK;
    context.beginPath();
    context.roundRect(x, y, width, height, isChip ? Math.min(width, height) / 2 : RADIUS);
    context.fill();
  };
  return [{ x, y, width, height, zIndex: Z_INDEX, renderer }];
}
