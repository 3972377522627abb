import { type Box, type DrawingContext, withClip } from "@zorvy/graphics";
import type { Range } from "@zorvy/ranges";
import { getPaneRangeRect } from "../geometry/getPaneRangeRect.ts";
import type { Pane } from "../geometry/layOutPanes.ts";
import type { SheetGeometry } from "../geometry/SheetGeometry.ts";
import { gridColors } from "../scene/gridColors.ts";
import type { SceneNode } from "../scene/SceneGraph.ts";

const Z_INDEX = 50;
const STRIPE = 12;
/** Distance between two stripes, which is also how far they move in a period. */
const DISTANCE = 2 * STRIPE;
const PERIOD_MS = 1200;

interface LoadingScene {
  readonly geometry: SheetGeometry;
  readonly zoom: number;
  /** Milliseconds since the animation began. */
  readonly time: number;
}

/**
 * Returns the moving diagonal stripes over cells whose values are still loading. Merged cells are given as their whole
 * range.
 */
export function loadingNodes(cells: readonly Range[], { geometry, zoom, time }: LoadingScene, pane: Pane): SceneNode[] {
  return cells.flatMap((cell) => {
    const box = getPaneRangeRect(cell, geometry, pane, zoom);
    if (!box) return [];
    const renderer = (context: DrawingContext) => withClip(context, box, () => paintStripes(context, box, time));
    return [{ ...box, zIndex: Z_INDEX, renderer }];
  });
}

function paintStripes(context: DrawingContext, { x, y, width, height }: Box, time: number): void {
  const start = x - DISTANCE + DISTANCE * ((time % PERIOD_MS) / PERIOD_MS);
  context.beginPath();
  for (let left = start; left < x + width + height; left += DISTANCE) {
    context.moveTo(left, y);
    context.lineTo(left + STRIPE, y);
    context.lineTo(left + STRIPE - height, y + height);
    context.lineTo(left - height, y + height);
    context.closePath();
  }
  context.fillStyle = gridColors.LOADING_STRIPE_COLOR;
  context.fill();
}
