import { type Box, type DrawingContext, snap, snapWidth } from "@zorvy/graphics";
import type { Range, Span } from "@zorvy/ranges";
import { getPaneRangeRect } from "../geometry/getPaneRangeRect.ts";
import type { Pane } from "../geometry/layOutPanes.ts";
import type { SheetGeometry } from "../geometry/SheetGeometry.ts";
import { gridColors } from "../scene/gridColors.ts";
import type { SceneNode } from "../scene/SceneGraph.ts";

/** What the user is dragging, as long as the pointer is down, and what a menu would do. */
export interface Drags {
  /** The edge of a row or column, to give it another size. */
  readonly resize?: LineResize;
  /** The edges of the rows and columns that would be frozen. */
  readonly frozen?: readonly LineResize[];
  /** Whole rows or columns, to another place. */
  readonly move?: LineMove;
  /** The range that a fill or a moved selection would take. */
  readonly copyRange?: Range;
}

export interface LineResize {
  readonly type: "column" | "row";
  /** Where the edge is now, on the sheet. */
  readonly place: number;
  /** Where it is now, where it was, or where it would come to lie. */
  readonly role?: "accent" | "ghost" | "aim";
}

export interface LineMove {
  readonly type: "column" | "row";
  readonly lines: Span;
  /** How far the pointer has moved along the headers, in pixels at zoom 1. */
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

/** The lines and frames that go with the pointer. */
export function dragNodes({ resize, frozen = [], move, copyRange }: Drags, scene: DragScene, pane: Pane): SceneNode[] {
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

/** A band as large as the moved lines, and a line where they would come to stand. */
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

/** A line through the whole pane at the edge of a row or column, if that is in sight. */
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
    const [x, y] = [snap(box.x, pixelSize), snap(box.y, pixelSize)];
    context.fillStyle = color;
    context.fillRect(x, y, snapWidth(box.width, pixelSize), snapWidth(box.height, pixelSize));
  };
  return [{ ...box, zIndex: Z_INDEX + 1, renderer }];
}

function strokeDashed(context: DrawingContext, { x, y, width, height }: Box, lineWidth: number): void {
  context.strokeStyle = gridColors.DEFAULT_COPY_DRAG_COLOR;
  context.lineWidth = lineWidth;
  context.setLineDash([DASH * lineWidth, DASH * lineWidth]);
  context.strokeRect(x, y, width, height);
}
