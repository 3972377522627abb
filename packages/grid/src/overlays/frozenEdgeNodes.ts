/*
 * Marks the right and bottom edges of a pane with lines one device pixel thick, depending on the
 * axes in which the pane scrolls. Each line is a node as large as the pane.
 */
import { type DrawingContext, snapToPixel } from "@zorvy/graphics";
import type { Pane } from "../geometry/layOutPanes.ts";
import { gridColors } from "../scene/gridColors.ts";
import type { SceneNode } from "../scene/SceneGraph.ts";

const Z_INDEX = 50;

/** Returns the lines between the frozen cells and the rest of the sheet. */
export function frozenEdgeNodes({ width, height, scrollsX, scrollsY }: Pane, zoom: number): SceneNode[] {
  const [right, bottom] = [width / zoom, height / zoom];
  const line = (isVertical: boolean): SceneNode => ({
    x: 0,
    y: 0,
    width: right,
    height: bottom,
    zIndex: Z_INDEX,
    renderer(context: DrawingContext) {
      const { pixelSize } = context;
      context.fillStyle = gridColors.FROZEN_LINE_COLOR;
      // The line ends at the snapped edge, so it stays inside the pane: with an edge at 100 and
      // pixels of 0.5, it covers 99.5 to 100.
      if (isVertical) context.fillRect(snapToPixel(right, pixelSize) - pixelSize, 0, pixelSize, bottom);
      else context.fillRect(0, snapToPixel(bottom, pixelSize) - pixelSize, right, pixelSize);
    },
  });
  // A pane that scrolls in neither direction gets both lines, and one that scrolls in both gets
  // none.
  return [...(scrollsX ? [] : [line(true)]), ...(scrollsY ? [] : [line(false)])];
}
