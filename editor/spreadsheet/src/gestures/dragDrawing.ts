/*
 * Lets the pointer select, move, resize and rotate the drawings on a sheet, and click or edit the
 * title of a chart. A press finds the drawing and the handle under the pointer, and the gesture
 * keeps both until the release. While the pointer moves, a draft rectangle is computed from the
 * state at the press and shown through the selection in `drawingsStore`; the drawing itself is
 * placed only at the end. The pointer position, panes and zoom are read from shared stores, not
 * from the arguments of the gesture methods.
 */
import { openEventService } from "@zorvy/editor-shared";
import {
  type DrawingItem,
  findDrawingAtPoint,
  findResizeControl,
  isCoveredAt,
  isOnRotationHandle,
  moveDrawing,
  type ResizeControl,
  type RotatedRect,
  resizeDrawing,
  rotateDrawing,
  toDrawingPoint,
} from "@zorvy/grid";
import { formulaBarStore } from "../cellEditor/FormulaBarStore.ts";
import { chartSettingsStore } from "../charts/ChartSettingsStore.ts";
import { chartTitleStore } from "../charts/ChartTitleStore.ts";
import { drawingsStore } from "../drawings/DrawingsStore.ts";
import { rangePickStore } from "../fields/RangePickStore.ts";
import { gridDataStore } from "../grid/GridDataStore.ts";
import { panesStore } from "../grid/PanesStore.ts";
import { pointerStore } from "../grid/PointerStore.ts";
import { scrollStore } from "../grid/ScrollStore.ts";
import { type GestureKind, idleGesture } from "./Gesture.ts";

/** In pixels: the reach of the handles at the edge of a selected drawing. */
const REACH = 5;
/**
 * The smallest size that is passed to `resizeDrawing`.
 */
const MIN_SIZE = 10;

type Control = ResizeControl | "rotation";

const CURSORS: Readonly<Record<Control, string>> = {
  t: "ns-resize",
  b: "ns-resize",
  l: "ew-resize",
  r: "ew-resize",
  tl: "nwse-resize",
  br: "nwse-resize",
  tr: "nesw-resize",
  bl: "nesw-resize",
  rotation: "grab",
};

/** The events in the usage statistics for each kind of drag. Charts can't be rotated. */
const EVENTS: Readonly<Record<DrawingItem["type"], Readonly<Record<string, readonly string[]>>>> = {
  chart: {
    MoveDrawing: ["Charts", "Manage", "Drag", "Canvas"],
    ResizeDrawing: ["Charts", "Manage", "Resize", "Canvas"],
  },
  picture: {
    MoveDrawing: ["Images", "Update_image", "Change_image_position", "Canvas"],
    ResizeDrawing: ["Images", "Update_image", "Change_image_size", "Canvas"],
    RotateDrawing: ["Images", "Update_image", "Rotate_image", "Canvas"],
  },
};

/** Selects a chart or a picture. Dragging moves it, and its handles resize or rotate it. */
export const dragDrawing: GestureKind = {
  cursorAt() {
    const item = drawingUnderPointer();
    const control = item && controlUnderPointer(item);
    // Without a handle the cursor is "move" over a drawing, and `undefined` elsewhere.
    return control ? CURSORS[control] : item && "move";
  },

  begin() {
    const item = drawingUnderPointer();
    if (!item) return undefined;
    // The press was on a drawing, so it is taken without effect if the current edit can't be
    // completed; `undefined` would mean that it isn't for this kind.
    if (!formulaBarStore.completeEdit()) return idleGesture;
    // Must precede `select`: an unselected drawing has no handles, so a press on its edge moves
    // it. After `select`, the same press would resize it.
    const control = controlUnderPointer(item);
    const { anchorIndex, position, keepsAspect } = item;
    // Also read before `select`, because a click reaches the title only if the chart was selected
    // before the press.
    const wasSelected = drawingsStore.selectedDrawing?.anchorIndex === anchorIndex;
    drawingsStore.select(anchorIndex);
    const start = pointOn(item);
    let draft: RotatedRect | undefined;
    return {
      move() {
        // A locked drawing can be selected, but no draft arises, so `end` places nothing.
        if (drawingsStore.isLocked) return;
        const point = pointOn(item);
        // Measured from the press, not from the previous move: a pointer going from 100 to 130 and
        // back to 120 gives 30 and then 20, so nothing adds up.
        const distance = { x: point.x - start.x, y: point.y - start.y };
        const { cs, rs } = gridDataStore;
        const [minLeft, minTop] = [cs.at(0), rs.at(0)];
        if (control === "rotation") draft = rotateDrawing(position, point);
        else if (control) {
          draft = resizeDrawing(position, control, distance, { minLeft, minTop, minSize: MIN_SIZE, keepsAspect });
        } else {
          const { position: pointer } = pointerStore;
          const [{ panes }, { zoom }] = [panesStore, scrollStore];
          draft = moveDrawing(item, { start, pointer, panes, zoom, corner: { x: minLeft, y: minTop } });
        }
        // Shows the draft as a preview; nothing is placed before `end`.
        drawingsStore.select(anchorIndex, draft);
      },
      end() {
        const name = control === "rotation" ? "RotateDrawing" : control ? "ResizeDrawing" : "MoveDrawing";
        // Without a draft this was a mere click, or the drawing was locked.
        if (draft) {
          drawingsStore.place(name, draft);
          const counted = EVENTS[item.type][name];
          if (counted) openEventService.count(...counted, "User_action");
        }
        // Selecting without a draft drops the preview, as `cancel` does.
        drawingsStore.select(anchorIndex);
        // A drag or a press on a handle isn't a click, so it leaves the state of the title alone.
        if (draft || control) return;
        if (wasSelected && isOnTitle(item)) chartTitleStore.click();
        else chartTitleStore.leave();
      },
      cancel: () => drawingsStore.select(anchorIndex),
      movesContent: !control,
    };
  },

  select() {
    const item = drawingUnderPointer();
    if (item) drawingsStore.select(item.anchorIndex);
    return !!item;
  },

  // Pictures have no settings, but the double click must not edit the cell below.
  doubleClick() {
    const item = drawingUnderPointer();
    if (!item) return false;
    if (isOnTitle(item)) chartTitleStore.edit();
    else chartSettingsStore.show();
    return true;
  },
};

/**
 * Returns the drawing that a press would hit, or `undefined` over the headers and while a range is
 * being picked for a field.
 */
export function drawingUnderPointer(): DrawingItem | undefined {
  const { drawings, selectedDrawing } = drawingsStore;
  const { position } = pointerStore;
  // The drawing may cover the cells that the user wants to select.
  if (rangePickStore.receiver) return undefined;
  // The first pane begins where the headers end, so smaller coordinates are outside the cells.
  const [first] = panesStore.panes;
  if (!drawings.length || position.x < first!.x || position.y < first!.y) return undefined;
  const { selected: front } = drawingsStore;
  // The rotation handle is checked first, so it wins over any drawing that the search below would
  // find at the same point.
  if (front && controlUnderPointer(front) === "rotation") return front;
  const selected = selectedDrawing?.anchorIndex;
  return findDrawingAtPoint(drawings, position, panesStore.panes, scrollStore.zoom, selected, REACH);
}

/**
 * Returns the handle under the pointer. Only the selected drawing has handles, and only while
 * drawings aren't locked and nothing covers it at that point. `undefined` makes a press on the
 * drawing move it.
 */
function controlUnderPointer(item: DrawingItem): Control | undefined {
  if (item.anchorIndex !== drawingsStore.selectedDrawing?.anchorIndex || drawingsStore.isLocked) return undefined;
  if (isCoveredAt(item, pointerStore.position, panesStore.panes)) return undefined;
  const { zoom } = scrollStore;
  // Rotation is tested before resizing, so it wins where both handles are within reach.
  if (item.type === "picture" && isOnRotationHandle(item.position, pointOn(item), zoom)) return "rotation";
  return findResizeControl(item.position, pointOn(item), zoom);
}

/** Only the title of the selected chart can be clicked. */
function isOnTitle(item: DrawingItem): boolean {
  const { box } = chartTitleStore;
  if (!box || item.anchorIndex !== drawingsStore.selectedDrawing?.anchorIndex) return false;
  const { x, y } = pointOn(item);
  // The box is relative to the corner of the chart: with the pointer at 250, the chart at 200 and
  // `box.x` 30, `left` is 20, which is inside if the box is at least 20 wide.
  const [left, top] = [x - item.position.x - box.x, y - item.position.y - box.y];
  return left >= 0 && top >= 0 && left <= box.width && top <= box.height;
}

/**
 * Reads the stores at each call, so during a drag it gives the current pointer position in the
 * coordinates of the drawing.
 */
const pointOn = (item: DrawingItem) => toDrawingPoint(item, pointerStore.position, panesStore.panes, scrollStore.zoom);
