import type { DrawingContext } from "@zorvy/graphics";
import type { Range } from "@zorvy/ranges";
import { getPaneRangeRect } from "../geometry/getPaneRangeRect.ts";
import type { Pane } from "../geometry/layOutPanes.ts";
import type { SheetGeometry } from "../geometry/SheetGeometry.ts";
import type { SceneNode } from "../scene/SceneGraph.ts";
import { strokeFrame } from "./selectionNodes.ts";

/** A highlighted range that the user interface refers to, for example in a formula that is being typed. */
export interface FramedRange {
  readonly range: Range;
  /** As "#rrggbb". */
  readonly color: string;
}

/** The colours that distinguish the ranges of a formula, on the sheet and in its text. */
export const referenceColors = ["#1b6fd0", "#c2410c", "#7c3aed", "#0f7b6c", "#b4235a", "#8a6100", "#3f4fb8"] as const;

const Z_INDEX = 110;
const LINE_WIDTH = 1;
/** Opacity of the tint, in hexadecimal. */
const TINT = "1a";

/** Returns tinted frames around ranges. */
export function rangeFrameNodes(
  ranges: readonly FramedRange[],
  { geometry, zoom }: { readonly geometry: SheetGeometry; readonly zoom: number },
  pane: Pane,
): SceneNode[] {
  return ranges.flatMap(({ range, color }) => {
    const box = getPaneRangeRect(range, geometry, pane, zoom);
    if (!box) return [];
    const renderer = (context: DrawingContext) => {
      context.fillStyle = color + TINT;
      context.fillRect(box.x, box.y, box.width, box.height);
      strokeFrame(context, box, color, LINE_WIDTH / zoom);
    };
    return [{ ...box, zIndex: Z_INDEX, renderer }];
  });
}
