import { type Box, type DrawingContext, snapToPixel, snapWidthToPixels } from "@zorvy/graphics";
import type { Range, Span } from "@zorvy/ranges";
import { getPaneRangeRect } from "../geometry/getPaneRangeRect.ts";
import type { Pane } from "../geometry/layOutPanes.ts";
import type { SheetGeometry } from "../geometry/SheetGeometry.ts";
import { gridColors } from "../scene/gridColors.ts";
import type { SceneNode } from "../scene/SceneGraph.ts";

/** What is drawn while the user drags something on the grid, or as the preview of a menu command. */
export interface DragPreviews {
  /** The dragged edge of a resized row or column. */
  readonly resize?: LineResize;
  /** The edges up to which rows and columns would be frozen. */
  readonly frozen?: readonly LineResize[];
  /** Whole rows or columns that are being moved. */
  readonly move?: LineMove;
  /** The target range of a fill, or of a moved selection. */
  readonly copyRange?: Range;
}

export interface LineResize {
  readonly type: "column" | "row";
  /** The current offset of the edge on the sheet. */
  readonly place: number;
  /** "accent" for the current edge, "ghost" for the original one, and "aim" for a preview. */
  readonly role?: "accent" | "ghost" | "aim";
}

export interface LineMove {
  readonly type: "column" | "row";
  readonly lines: Span;
  /** Distance that the pointer has moved along the headers, in pixels at zoom 1. */
  readonly shift: number;
  readonly dropIndex?: number;
  readonly dropPosition?: "before" | "after";
}

interface DragScene {
  readonly geometry: SheetGeometry;
  readonly zoom: number;
}

const Z_INDEX = 200;
const LINE_WIDTH = 2;
const DASH = 4;
const GHOST_ALPHA = 0.2;

/** Returns the lines and frames that follow the pointer. */
export function dragNodes(
  { resize, frozen = [], move, copyRange }: DragPreviews,
  scene: DragScene,
  pane: Pane,
): SceneNode[] {
  const nodes: SceneNode[] = [];
  for (const { type, place, role = "ghost" } of resize ? [resize, ...frozen] : frozen) {
    const color = { accent: gridColors.ACCENT_COLOR, ghost: gridColors.GHOST_COLOR, aim: gridColors.AIM_COLOR }[role];
    nodes.push(...lineAcross(type, place, color, scene, pane));
  }
  if (move) nodes.push(...moveNodes(move, scene, pane));
  const copied = copyRange && getPaneRangeRect(copyRange, scene.geometry, pane, scene.zoom);
  if (copied) {
    const renderer = (context: DrawingContext) => strokeDashed(context, copied, LINE_WIDTH / scene.zoom);
    nodes.push({ ...copied, zIndex: Z_INDEX, renderer });
  }
  return nodes;
}

/** Returns a band in the size of the moved rows or columns, and a line where they would be inserted. */
function moveNodes(
  { type, lines, shift, dropIndex, dropPosition }: LineMove,
  scene: DragScene,
  pane: Pane,
): SceneNode[] {
  const { geometry, zoom } = scene;
  const isColumn = type === "column";
  const offsets = isColumn ? geometry.cs : geometry.rs;
  const start = offsets.at(lines[0]) + shift - (isColumn ? pane.origin.x : pane.origin.y);
  const length = offsets.at(lines[1] + 1) - offsets.at(lines[0]);
  const ghost: Box = isColumn
    ? { x: start, y: 0, width: length, height: pane.height / zoom }
    : { x: 0, y: start, width: pane.width / zoom, height: length };
  const renderer = (context: DrawingContext) => {
    context.globalAlpha = GHOST_ALPHA;
    context.fillStyle = gridColors.GHOST_COLOR;
    context.fillRect(ghost.x, ghost.y, ghost.width, ghost.height);
  };
  const nodes: SceneNode[] = [{ ...ghost, zIndex: Z_INDEX, renderer }];
  if (dropIndex === undefined || !dropPosition) return nodes;
  const target = dropIndex + (dropPosition === "after" ? 1 : 0);
  const [first, last] = isColumn ? [pane.range[1], pane.range[3]] : [pane.range[0], pane.range[2]];
  if (target < first || target > last + 1) return nodes;
  return [...nodes, ...lineAcross(type, offsets.at(target), gridColors.ACCENT_COLOR, scene, pane)];
}

/** Returns a line across the pane at the edge of a row or column, if the edge is visible. */
function lineAcross(
  type: "column" | "row",
  place: number,
  color: string,
  { zoom }: DragScene,
  { origin, width, height }: Pane,
): SceneNode[] {
  const isColumn = type === "column";
  const at = place - (isColumn ? origin.x : origin.y);
  const [across, along] = isColumn ? [width / zoom, height / zoom] : [height / zoom, width / zoom];
  if (at < 0 || at > across) return [];
  const thickness = LINE_WIDTH / zoom;
  const box = isColumn
    ? { x: at - thickness / 2, y: 0, width: thickness, height: along }
    : { x: 0, y: at - thickness / 2, width: along, height: thickness };
  const renderer = (context: DrawingContext) => {
    const { pixelSize } = context;
    const [x, y] = [snapToPixel(box.x, pixelSize), snapToPixel(box.y, pixelSize)];
    context.fillStyle = color;
    context.fillRect(x, y, snapWidthToPixels(box.width, pixelSize), snapWidthToPixels(box.height, pixelSize));
  };
  return [{ ...box, zIndex: Z_INDEX + 1, renderer }];
}

function strokeDashed(context: DrawingContext, { x, y, width, height }: Box, lineWidth: number): void {
  context.strokeStyle = gridColors.DEFAULT_COPY_DRAG_COLOR;
  context.lineWidth = lineWidth;
  context.setLineDash([DASH * lineWidth, DASH * lineWidth]);
  context.strokeRect(x, y, width, height);
}
