import type { Box, DrawingContext } from "@zorvy/graphics";
import type { Pane } from "../geometry/layOutPanes.ts";
import { gridColors } from "../scene/gridColors.ts";
import type { SceneNode } from "../scene/SceneGraph.ts";

const Z_INDEX = 40;
const RADIUS = 3;

/**
 * Returns a shade over the button of a drop-down list, or over its chip, for the time that the pointer is there. `box`
 * is its position on the sheet.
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
