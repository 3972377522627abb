import type { Box, DrawingContext } from "@zorvy/graphics";
import { snap, snapWidth } from "@zorvy/graphics";
import { containsRange, type Range } from "@zorvy/ranges";
import { getPaneRangeRect } from "../geometry/getPaneRangeRect.ts";
import type { Pane } from "../geometry/layOutPanes.ts";
import type { SheetGeometry } from "../geometry/SheetGeometry.ts";
import { gridColors } from "../scene/gridColors.ts";
import type { SceneNode } from "../scene/SceneGraph.ts";

const LINE_WIDTH = 2;
const Z_INDEX = 100;
/** Of the square in the corner that a drag fills cells with. */
const HANDLE_SIZE = 6;
const TOUCH_HANDLE_SIZE = 14;

export interface SelectionLook {
  readonly geometry: SheetGeometry;
  readonly zoom: number;
  readonly selections: readonly Range[];
  /** The merged range for a merged cell. */
  readonly activeCell: Range | undefined;
  /** A finger needs larger handles, and one more. */
  readonly isTouch?: boolean;
}

/** The selected ranges: tinted but for the active cell, and with a frame around the only one or around that cell. */
export function selectionNodes(look: SelectionLook, pane: Pane): SceneNode[] {
  const { geometry, zoom, selections, activeCell, isTouch } = look;
  const place = (range: Range) => getPaneRangeRect(range, geometry, pane, zoom);
  const cell = activeCell && place(activeCell);
  const isOneCell = selections.length === 1 && !!activeCell && containsRange(activeCell, selections[0]!);
  const tinted = isOneCell
    ? []
    : selections.flatMap((range) => {
        const box = place(range);
        return box
          ? [{ ...box, zIndex: Z_INDEX, renderer: (context: DrawingContext) => tint(context, box, cell) }]
          : [];
      });
  const framed = selections.length === 1 ? place(selections[0]!) : cell;
  if (!framed) return tinted;
  const hasHandle = selections.length === 1 && selections[0]!.every((line) => line >= 0);
  const renderer = (context: DrawingContext) => {
    strokeFrame(context, framed, gridColors.DEFAULT_SELECTION_LINE_COLOR, LINE_WIDTH / zoom);
    if (isTouch) paintHandle(context, { ...framed, width: 0, height: 0 }, TOUCH_HANDLE_SIZE / zoom);
    if (hasHandle) paintHandle(context, framed, (isTouch ? TOUCH_HANDLE_SIZE : HANDLE_SIZE) / zoom);
  };
  return [...tinted, { ...framed, zIndex: Z_INDEX + 1, renderer }];
}

function paintHandle(context: DrawingContext, box: Box, size: number): void {
  const { pixelSize } = context;
  const [right, bottom] = [snap(box.x + box.width, pixelSize), snap(box.y + box.height, pixelSize)];
  const width = snapWidth(size, pixelSize);
  const [x, y] = [right - snap(width / 2, pixelSize), bottom - snap(width / 2, pixelSize)];
  context.fillStyle = "#ffffff";
  context.fillRect(x - pixelSize, y - pixelSize, width + 2 * pixelSize, width + 2 * pixelSize);
  context.fillStyle = gridColors.DEFAULT_SELECTION_LINE_COLOR;
  context.fillRect(x, y, width, width);
}

function tint(context: DrawingContext, { x, y, width, height }: Box, hole: Box | undefined): void {
  context.beginPath();
  context.rect(x, y, width, height);
  if (hole) context.rect(hole.x, hole.y, hole.width, hole.height);
  context.fillStyle = gridColors.DEFAULT_SELECTION_FILL_COLOR;
  context.fill("evenodd");
}

/** Frames the cells of a box along their grid lines, with sharp edges at every zoom. */
export function strokeFrame(context: DrawingContext, box: Box, color: string, lineWidth: number): void {
  const { pixelSize } = context;
  const width = snapWidth(lineWidth, pixelSize);
  // The line of a cell is the last pixel in it, and lies in the middle of the frame's. At the edge of a pane it's all inside.
  const outside = pixelSize + Math.floor(width / pixelSize / 2) * pixelSize;
  const edge = (place: number) => (place === 0 ? 0 : snap(place, pixelSize) - outside);
  const [left, top, right, bottom] = [edge(box.x), edge(box.y), edge(box.x + box.width), edge(box.y + box.height)];
  context.fillStyle = color;
  context.fillRect(left, top, right - left + width, width);
  context.fillRect(left, bottom, right - left + width, width);
  context.fillRect(left, top, width, bottom - top);
  context.fillRect(right, top, width, bottom - top);
}
