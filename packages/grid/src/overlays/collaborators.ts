import type { Box, DrawingContext, Point } from "@zorvy/graphics";
import { type CellPath, type RangePath, rangeOf } from "@zorvy/ranges";
import { getPaneRangeRect } from "../geometry/getPaneRangeRect.ts";
import type { Pane } from "../geometry/layOutPanes.ts";
import type { SheetGeometry } from "../geometry/SheetGeometry.ts";
import type { SceneNode } from "../scene/SceneGraph.ts";
import { strokeFrame } from "./selectionNodes.ts";

/** Another user who works on the same workbook. */
export interface Collaborator {
  readonly id: string;
  readonly name: string;
  readonly color: string;
  /** Whether they are typing in their active cell. */
  readonly isEditing?: boolean;
  readonly path?: {
    /** The active cell. */
    readonly path: CellPath | RangePath;
    readonly selection?: RangePath;
    /** All selected ranges, if there are several. */
    readonly multiselection?: readonly RangePath[];
    /** The time of the selection. */
    readonly timestamp: number;
  };
}

/** The frame of a range that a collaborator has selected, in pixels at zoom 1 from the corner of the pane. */
export interface UserRect {
  readonly id: string;
  readonly rect: Box;
  readonly color: string;
  readonly path: RangePath;
  /** Whether the collaborator's label is shown at this frame. */
  readonly withPopover: boolean;
}

interface UserRectSettings {
  readonly activeSheetIndex: number;
  readonly geometry: SheetGeometry;
  readonly zoom: number;
  readonly collaborators: Iterable<Collaborator>;
  readonly pane: Pane;
}

const LINE_WIDTH = 2;
const Z_INDEX = 90;
/** Width of the band inside a frame's edge where the pointer is on the frame. */
const HOVER_BAND = 7;

/** Returns the frames of all collaborators in a pane. The latest selection comes last. */
export function buildUserRects(settings: UserRectSettings): UserRect[] {
  const { activeSheetIndex, geometry, zoom, collaborators, pane } = settings;
  return [...collaborators]
    .sort((a, b) => (a.path?.timestamp ?? 0) - (b.path?.timestamp ?? 0))
    .flatMap(({ id, color, path }) => {
      const all = path?.multiselection ?? (path?.selection ? [path.selection] : []);
      const shown = all.filter(([sheet]) => sheet === activeSheetIndex);
      return shown.flatMap((range, index): UserRect[] => {
        const rect = getPaneRangeRect(rangeOf(range), geometry, pane, zoom);
        return rect ? [{ id, rect, color, path: range, withPopover: index === shown.length - 1 }] : [];
      });
    });
}

/** Returns the ids of the collaborators whose frames have their edge at a point, topmost first. */
export function findHoveredUsers(rects: readonly UserRect[], { x, y }: Point): string[] {
  const isOn = ({ rect }: UserRect) => contains(rect, x, y, 0) && !contains(rect, x, y, HOVER_BAND);
  return [...new Set(rects.filter(isOn).map(({ id }) => id)).values()].reverse();
}

export function collaboratorNodes(rects: readonly UserRect[], zoom: number): SceneNode[] {
  return rects.map(({ rect, color }) => ({
    ...rect,
    zIndex: Z_INDEX,
    renderer: (context: DrawingContext) => strokeFrame(context, rect, color, LINE_WIDTH / zoom),
  }));
}

function contains({ x, y, width, height }: Box, left: number, top: number, inset: number): boolean {
  return left >= x + inset && top >= y + inset && left < x + width - inset && top < y + height - inset;
}
