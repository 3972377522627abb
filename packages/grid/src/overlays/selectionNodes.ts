import type { Box, DrawingContext, Point } from "@zorvy/graphics";
import { snapToPixel, snapWidthToPixels } from "@zorvy/graphics";
import { containsRange, type Range } from "@zorvy/ranges";
import { getPaneRangeRect } from "../geometry/getPaneRangeRect.ts";
import type { Pane } from "../geometry/layOutPanes.ts";
import type { SheetGeometry } from "../geometry/SheetGeometry.ts";
import { gridColors, themeColor } from "../scene/gridColors.ts";
import type { SceneNode } from "../scene/SceneGraph.ts";

const LINE_WIDTH = 2;
const Z_INDEX = 100;
/** Radius of the fill handle. */
const HANDLE_RADIUS = 3.5;
const TOUCH_HANDLE_RADIUS = 7;
/** Width of the visible ring around the handle. */
const HANDLE_RIM = 1;

export interface SelectionScene {
  readonly geometry: SheetGeometry;
  readonly zoom: number;
  readonly selections: readonly Range[];
  /** The merged range if the cell is merged. */
  readonly activeCell: Range | undefined;
  /** Whether the user selects by touch, which needs larger handles, and one more. */
  readonly isTouch?: boolean;
  readonly isDark?: boolean;
}

/**
 * Returns the selected ranges, tinted except for the active cell. A frame surrounds the only range, or else the active
 * cell.
 */
export function selectionNodes(scene: SelectionScene, pane: Pane): SceneNode[] {
  const { geometry, zoom, selections, activeCell, isTouch, isDark } = scene;
  const place = (range: Range) => getPaneRangeRect(range, geometry, pane, zoom);
  const cell = activeCell && place(activeCell);
  const isOneCell = selections.length === 1 && !!activeCell && containsRange(activeCell, selections[0]!);
  const tinted = isOneCell
    ? []
    : selections.flatMap((range) => {
        const box = place(range);
        const hole = activeCell && containsRange(range, activeCell) ? cell : undefined;
        return box
          ? [{ ...box, zIndex: Z_INDEX, renderer: (context: DrawingContext) => tint(context, box, hole) }]
          : [];
      });
  const framed = selections.length === 1 ? place(selections[0]!) : cell;
  if (!framed) return tinted;
  const hasHandle = selections.length === 1 && selections[0]!.every((line) => line >= 0);
  const color = themeColor("DEFAULT_SELECTION_LINE_COLOR", isDark);
  const handles = [
    ...(isTouch ? [{ x: framed.x, y: framed.y }] : []),
    ...(hasHandle ? [{ x: framed.x + framed.width, y: framed.y + framed.height }] : []),
  ];
  const renderer = (context: DrawingContext) => {
    strokeFrame(context, framed, color, LINE_WIDTH / zoom);
    paintHandles(context, handles, { color, zoom, radius: isTouch ? TOUCH_HANDLE_RADIUS : HANDLE_RADIUS });
  };
  return [...tinted, { ...framed, zIndex: Z_INDEX + 1, renderer }];
}

function paintHandles(
  context: DrawingContext,
  points: readonly Point[],
  { color, radius, zoom }: { readonly color: string; readonly radius: number; readonly zoom: number },
): void {
  const { pixelSize } = context;
  const fill = (fillStyle: string, ownRadius: number) => {
    context.fillStyle = fillStyle;
    for (const { x, y } of points) {
      context.beginPath();
      // Centres the handle on the grid line, which is the last pixel of the cell.
      context.arc(
        snapToPixel(x, pixelSize) - pixelSize / 2,
        snapToPixel(y, pixelSize) - pixelSize / 2,
        ownRadius,
        0,
        2 * Math.PI,
      );
      context.fill();
    }
  };
  fill(gridColors.DEFAULT_SELECTION_DRAG_HANDLE_WRAPPER_COLOR, (radius + HANDLE_RIM) / zoom);
  fill(color, radius / zoom);
}

function tint(context: DrawingContext, { x, y, width, height }: Box, hole: Box | undefined): void {
  context.beginPath();
  context.rect(x, y, width, height);
  if (hole) context.rect(hole.x, hole.y, hole.width, hole.height);
  context.fillStyle = gridColors.DEFAULT_SELECTION_FILL_COLOR;
  context.fill("evenodd");
}

/** Paints a frame along the grid lines around a box, with sharp edges at every zoom. */
export function strokeFrame(context: DrawingContext, box: Box, color: string, lineWidth: number): void {
  const { pixelSize } = context;
  const width = snapWidthToPixels(lineWidth, pixelSize);
  // The frame is centred on the grid line, which is the last pixel of the cell. At the edge of a pane, it is completely
  // inside.
  const outside = pixelSize + Math.floor(width / pixelSize / 2) * pixelSize;
  const edge = (place: number) => (place === 0 ? 0 : snapToPixel(place, pixelSize) - outside);
  const [left, top, right, bottom] = [edge(box.x), edge(box.y), edge(box.x + box.width), edge(box.y + box.height)];
  context.fillStyle = color;
  context.fillRect(left, top, right - left + width, width);
  context.fillRect(left, bottom, right - left + width, width);
  context.fillRect(left, top, width, bottom - top);
  context.fillRect(right, top, width, bottom - top);
}
