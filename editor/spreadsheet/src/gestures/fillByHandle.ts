/*
 * Continues the contents of the selection into neighbouring cells, either by a drag of its lower
 * right corner or by a double click there. Both ways accept the pointer by the same test and end
 * in the same fill, but find their target differently: a drag follows the pointer in one
 * direction, while a double click follows the data in an adjacent column. During a drag the target
 * is only previewed in dragStore, and the source stays the selection from the time of the press.
 */
import { isWholeColumns, isWholeRows, MAX_ROWS, type Range } from "@zorvy/ranges";
import { fillRange, findFillRange } from "@zorvy/sheet-operations";
import { CellKind } from "@zorvy/workbook";
import { formulaBarStore } from "../cellEditor/FormulaBarStore.ts";
import { commandManager } from "../editing/CommandManager.ts";
import { changeCells } from "../editing/changeCells.ts";
import { dragStore } from "../grid/DragStore.ts";
import { gridDataStore } from "../grid/GridDataStore.ts";
import { scrollStore } from "../grid/ScrollStore.ts";
import { selectionStore } from "../selection/SelectionStore.ts";
import { sheetsStore } from "../sheets/SheetsStore.ts";
import type { GestureKind, SheetPosition } from "./Gesture.ts";

/** The maximum distance from the corner, in screen pixels. */
const REACH = 6;

/** Dragging the fill handle continues the selection down, up, to the right or to the left. */
export const fillByHandle: GestureKind = {
  cursorAt: (place) => (isOnHandle(place) ? "crosshair" : undefined),

  begin(press) {
    if (!isOnHandle(press)) return undefined;
    const source = selectionStore.selection;
    // Starts equal to the source, so a release without a move changes nothing.
    let target = source;
    return {
      move(place) {
        target = findFillRange(sheetsStore.worksheet!, source, rangeToFill(source, place)) ?? source;
        dragStore.updateDrag({ copyRange: target });
      },
      end() {
        dragStore.resetDrag();
        fill(source, target);
      },
      cancel: () => dragStore.resetDrag(),
    };
  },

  doubleClick(place) {
    if (!isOnHandle(place)) return false;
    const source = selectionStore.selection;
    const { target, meetsValues } = rangeBesideData(source);
    // The refusal is for a fill that can't even take its first row. If values stop it further
    // down, the rows before them are filled without a message.
    if (meetsValues && target[2] === source[2]) commandManager.emitter.emit("refusal", "fill-meets-values");
    fill(source, target);
    return true;
  },
};

function isOnHandle({ point }: SheetPosition): boolean {
  const { selection, isMultiselection } = selectionStore;
  if (isMultiselection || isWholeColumns(selection) || isWholeRows(selection) || formulaBarStore.isEditing)
    return false;
  const { cs, rs } = gridDataStore;
  // Sheet coordinates grow with the zoom on screen, so at a zoom of 2 the reach is 3 units of the
  // sheet.
  const reach = REACH / scrollStore.zoom;
  return Math.abs(point.x - cs.at(selection[3] + 1)) <= reach && Math.abs(point.y - rs.at(selection[2] + 1)) <= reach;
}

/** The selection extended to the pointer, either vertically or horizontally: where the pointer is further outside. */
function rangeToFill([top, left, bottom, right]: Range, { row, column, point }: SheetPosition): Range {
  const { cs, rs } = gridDataStore;
  // Zero inside the range. A pointer 30 below it and 10 to its right fills vertically, and so does
  // a tie.
  const beyond = (at: number, start: number, end: number) => Math.max(start - at, at - end, 0);
  const isVertical = beyond(point.y, rs.at(top), rs.at(bottom + 1)) >= beyond(point.x, cs.at(left), cs.at(right + 1));
  return isVertical
    ? [Math.min(top, Math.max(row, 0)), left, Math.max(bottom, row), right]
    : [top, Math.min(left, Math.max(column, 0)), bottom, Math.max(right, column)];
}

/**
 * Returns the range to fill on a double click: down to the end of the adjacent column, but not over existing values.
 * Hidden rows are skipped.
 */
function rangeBesideData([top, left, bottom, right]: Range): { target: Range; meetsValues: boolean } {
  const { sheetData } = sheetsStore.worksheet!;
  const { rs } = gridDataStore;
  const isFilled = (row: number, column: number) => sheetData.kindAt(row, column) > CellKind.Blank;
  const isFree = (row: number) => {
    for (let column = left; column <= right; column++) if (isFilled(row, column)) return false;
    return true;
  };
  const nextOf = (row: number) => {
    // Returns MAX_ROWS if no visible row is left.
    let next = row + 1;
    while (next < MAX_ROWS && rs.isHidden(next)) next++;
    return next;
  };
  // The left neighbour is preferred, and it counts only if it has a value in the next visible row
  // below the selection.
  const guide = [left - 1, right + 1].find((column) => isFilled(nextOf(bottom), column));
  let last = bottom;
  let row = nextOf(bottom);
  // With B2:B3 selected, values in A4:A6 and one in B6, the last row becomes 5 and the loop stops
  // at row 6, where B6 isn't free. Without a guide, the row stays directly below the selection and
  // only tells whether values are there.
  if (guide !== undefined) for (; isFilled(row, guide) && isFree(row); row = nextOf(row)) last = row;
  return { target: [top, left, last, right], meetsValues: !isFree(row) };
}

function fill(source: Range, target: Range): void {
  // Joined to text, since two arrays with equal numbers aren't equal by identity.
  if (target.join() === source.join()) return;
  const sheet = sheetsStore.activeSheetIndex;
  const isDone = changeCells("Fill", [[sheet, ...target]], (context) =>
    fillRange(context, [sheet, ...source], [sheet, ...target]),
  );
  // The selection grows only after a change that was carried out, and the active cell remains.
  if (isDone) selectionStore.selectResult(target, selectionStore.current.activeCell);
}
