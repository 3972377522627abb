/*
 * Turns presses, drags and double clicks on charts and pictures into calls of the drawings store.
 * Each gesture starts by looking for the drawing under the pointer, and leaves the event to others
 * if there is none. During a drag, every draft is calculated from the position at the press and is
 * only held in the selection. The workbook changes once, when the drag ends, so cancelling just
 * drops the draft.
 */
import {
  type DrawingItem,
  findDrawingAtPoint,
  findResizeControl,
  moveDrawing,
  type RotatedRect,
  resizeDrawing,
  toDrawingPoint,
} from "@zorvy/grid";
import { formulaBarStore } from "../cellEditor/FormulaBarStore.ts";
import { chartSettingsStore } from "../charts/ChartSettingsStore.ts";
import type { GestureKind } from "../gestures/Gesture.ts";
import { gridDataStore } from "../grid/GridDataStore.ts";
import { panesStore } from "../grid/PanesStore.ts";
import { pointerStore } from "../grid/PointerStore.ts";
import { scrollStore } from "../grid/ScrollStore.ts";
import { rangePickStore } from "../ranges/RangePickStore.ts";
import { drawingsStore } from "./DrawingsStore.ts";

/** How far from the edge of a selected drawing its handles are. */
const REACH = 5;
const LEAST_SIZE = 10;
/**
 * Opposite handles share a cursor: both `tl` and `br` give `nwse-resize`.
 */
const CURSORS = { t: "ns", b: "ns", l: "ew", r: "ew", tl: "nwse", br: "nwse", tr: "nesw", bl: "nesw" } as const;

/** A press selects a chart or a picture. Dragging moves it, and its handles change its size. */
export const dragDrawing: GestureKind = {
  cursorAt() {
    const item = drawingUnderPointer();
    const control = item && controlUnderPointer(item);
    return control ? `${CURSORS[control]}-resize` : item && "move";
  },

  begin() {
    const item = drawingUnderPointer();
    if (!item) return undefined;
    formulaBarStore.completeEdit();
    // This must be read before `select`, because only a drawing that is already selected has
    // handles. The press that selects a drawing can therefore only move it.
    const control = controlUnderPointer(item);
    const { anchorIndex, position, keepsAspect } = item;
    drawingsStore.select(anchorIndex);
    const start = pointOn(item);
    let draft: RotatedRect | undefined;
    return {
      move() {
        if (drawingsStore.isLocked) return;
        // The distance is measured from the press, not from the last move, and is applied to the
        // original `position`. A press at x = 100 with the pointer now at 130 gives 30, however
        // many moves came between.
        const { x, y } = pointOn(item);
        const distance = { x: x - start.x, y: y - start.y };
        const { cs, rs } = gridDataStore;
        const [minLeft, minTop] = [cs.at(0), rs.at(0)];
        draft = control
          ? resizeDrawing(position, control, distance, { minLeft, minTop, minSize: LEAST_SIZE, keepsAspect })
          : moveDrawing(position, distance, seenBox(), { x: minLeft, y: minTop });
        // Passing the draft shows the new position without changing the workbook.
        drawingsStore.select(anchorIndex, draft);
      },
      // A click without a move has no draft, so it only selects. The second call clears the draft
      // even if `place` has refused the change.
      end() {
        if (draft) drawingsStore.place(control ? "ResizeDrawing" : "MoveDrawing", draft);
        drawingsStore.select(anchorIndex);
      },
      cancel: () => drawingsStore.select(anchorIndex),
    };
  },

  // Returns whether a drawing was hit.
  select() {
    const item = drawingUnderPointer();
    if (item) drawingsStore.select(item.anchorIndex);
    return !!item;
  },

  // A picture has no settings, but the cells below it aren't edited either.
  doubleClick() {
    if (!drawingUnderPointer()) return false;
    chartSettingsStore.show();
    return true;
  },
};

/**
 * Returns the drawing that a gesture applies to, or undefined while a field is receiving a range.
 */
export function drawingUnderPointer(): DrawingItem | undefined {
  const { drawings, selectedDrawing } = drawingsStore;
  const { position } = pointerStore;
  // It may cover the cells that are pointed at.
  if (rangePickStore.receiver) return undefined;
  // The first pane gives the top left corner of the area where drawings can be hit.
  const [first] = panesStore.panes;
  if (!drawings.length || position.x < first!.x || position.y < first!.y) return undefined;
  // The selected drawing is passed along with `REACH`, so that its handles can be caught slightly
  // outside its edge.
  const selected = selectedDrawing?.anchorIndex;
  return findDrawingAtPoint(drawings, position, panesStore.panes, scrollStore.zoom, selected, REACH);
}

/**
 * Returns undefined on a locked sheet or for a drawing that isn't selected, which callers treat as
 * a hit on its body.
 */
function controlUnderPointer(item: DrawingItem) {
  if (item.anchorIndex !== drawingsStore.selectedDrawing?.anchorIndex || drawingsStore.isLocked) return undefined;
  return findResizeControl(item.position, pointOn(item), scrollStore.zoom);
}

const pointOn = (item: DrawingItem) => toDrawingPoint(item, pointerStore.position, panesStore.panes, scrollStore.zoom);

/** What the window shows of the sheet where it scrolls. */
function seenBox() {
  // The last pane is the one that scrolls. Its size is divided by the zoom to get sheet units: a
  // width of 800 at zoom 2 shows 400.
  const { origin, width, height } = panesStore.panes.at(-1)!;
  const { zoom } = scrollStore;
  return { ...origin, width: width / zoom, height: height / zoom };
}
