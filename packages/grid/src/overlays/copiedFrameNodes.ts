/*
 * Draws the copied range's frame as two strokes over the same rectangle, a solid one and then a
 * dashed one, so that the gaps between the dashes keep the first colour. Widths, dashes and phase
 * are divided by the zoom, which keeps their size on screen the same at each zoom. A pane in which
 * the range has no box gets no node.
 */
import { type DrawingContext, snapToPixel, snapWidthToPixels } from "@zorvy/graphics";
import type { Range } from "@zorvy/ranges";
import { getPaneRangeRect } from "../geometry/getPaneRangeRect.ts";
import type { Pane } from "../geometry/layOutPanes.ts";
import type { SheetGeometry } from "../geometry/SheetGeometry.ts";
import { gridColors } from "../scene/gridColors.ts";
import type { SceneNode } from "../scene/SceneGraph.ts";

const Z_INDEX = 150;
const LINE_WIDTH = 2;
const DASH = 4;

interface CopiedScene {
  readonly geometry: SheetGeometry;
  readonly zoom: number;
  /** The offset of the dashes in pixels. */
  readonly phase: number;
}

/** Returns the dashed frame around the copied range. Increase `phase` to animate it. */
export function copiedFrameNodes(range: Range, { geometry, zoom, phase }: CopiedScene, pane: Pane): SceneNode[] {
  const box = getPaneRangeRect(range, geometry, pane, zoom);
  if (!box) return [];
  const renderer = (context: DrawingContext) => {
    const { pixelSize } = context;
    const width = snapWidthToPixels(LINE_WIDTH / zoom, pixelSize);
    const [left, top] = [snapToPixel(box.x, pixelSize), snapToPixel(box.y, pixelSize)];
    const [right, bottom] = [snapToPixel(box.x + box.width, pixelSize), snapToPixel(box.y + box.height, pixelSize)];
    context.lineWidth = width;
    const stroke = (color: string) => {
      context.strokeStyle = color;
      // A stroke is centred on its path, so half a width of inset keeps it within the edges: from
      // 50 to 150 with width 2, the path runs from 51 to 149.
      context.strokeRect(left + width / 2, top + width / 2, right - left - width, bottom - top - width);
    };
    // This has to come before the dash pattern is set, or it would leave gaps too.
    stroke(gridColors.COPIED_GAP_COLOR);
    context.setLineDash([DASH / zoom, DASH / zoom]);
    // The negative offset moves the dashes forward along the path as the phase grows. The pattern
    // repeats after a phase of 8, which is one dash and one gap.
    context.lineDashOffset = -phase / zoom;
    stroke(gridColors.ACCENT_COLOR);
  };
  return [{ ...box, zIndex: Z_INDEX, renderer }];
}
