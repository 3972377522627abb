import { containsCell, limitRangeToGrid, type Range } from "@zorvy/ranges";
import { formulaBarStore } from "../cellEditor/FormulaBarStore.ts";
import { gridDataStore } from "../grid/GridDataStore.ts";
import { pointerStore } from "../grid/PointerStore.ts";
import { scrollStore } from "../grid/ScrollStore.ts";
import { selectionStore } from "../selection/SelectionStore.ts";
import { draggedRange } from "./draggedRange.ts";
import type { Gesture, GestureKind, Press, SheetPosition } from "./Gesture.ts";
import { insertCellsByPointer } from "./insertCellsByPointer.ts";
import { selectByDrag } from "./selectByDrag.ts";

/** The maximum distance of a finger from a corner of the selection, in screen pixels. */
const REACH = 13;

/** Touch gestures: dragging scrolls the sheet or moves a corner of the selection, and a tap selects a cell. */
export const touchSheet: GestureKind = {
  begin(press) {
    if (!press.isTouch) return undefined;
    const corner = cornerAt(press);
    return corner ? dragCorner(press, corner) : pan(press);
  },
};

/** Returns the corner opposite to the one under the finger, which stays in place. */
function cornerAt({ point }: SheetPosition): readonly [row: number, column: number] | undefined {
  const range: Range = limitRangeToGrid(selectionStore.selection);
  const { cs, rs } = gridDataStore;
  const reach = REACH / scrollStore.zoom;
  const isNear = (row: number, column: number) =>
    Math.abs(point.y - rs.at(row)) <= reach && Math.abs(point.x - cs.at(column)) <= reach;
  if (isNear(range[2] + 1, range[3] + 1)) return [range[0], range[1]];
  return isNear(range[0], range[1]) ? [range[2], range[3]] : undefined;
}

function dragCorner(press: Press, anchor: readonly [number, number]): Gesture {
  return {
    move(place) {
      const range = draggedRange(anchor, { ...press, row: 0, column: 0 }, place);
      const [top, left] = range;
      selectionStore.updateSelection(range, { updateType: "update-current", activeCell: [top, left] });
    },
  };
}

function pan(press: Press): Gesture {
  let last = pointerStore.position;
  let hasMoved = false;
  return {
    move() {
      hasMoved = true;
      const { position } = pointerStore;
      scrollStore.scrollBy({ x: last.x - position.x, y: last.y - position.y });
      last = position;
    },
    end() {
      if (!hasMoved) (insertCellsByPointer.begin(press) ?? goInSelection(press) ?? selectByDrag.begin(press))?.end?.();
    },
    // The system has taken over the touch for a gesture of its own.
    cancel() {},
  };
}

/** A tap on a selected cell makes it the active cell, and keeps the selection. */
function goInSelection({ row, column }: Press): Gesture | undefined {
  const { ranges } = selectionStore.current;
  const active = ranges.findIndex((range) => containsCell(range, row, column));
  if (row < 0 || column < 0 || active < 0) return undefined;
  return {
    move() {},
    end() {
      if (formulaBarStore.completeEdit())
        selectionStore.updateSelections({ ranges, active, activeCell: [row, column] });
    },
  };
}
