import { actionTable } from "@zorvy/editor-shared";
import {
  containsCell,
  containsRange,
  intersectRanges,
  limitRangeToGrid,
  type Range,
  subtractRanges,
} from "@zorvy/ranges";
import { formulaBarStore } from "../cellEditor/FormulaBarStore.ts";
import { drawingsStore } from "../drawings/DrawingsStore.ts";
import { gridDataStore } from "../grid/GridDataStore.ts";
import { panesStore } from "../grid/PanesStore.ts";
import { scrollStore } from "../grid/ScrollStore.ts";
import { CellNavigator } from "../selection/CellNavigator.ts";
import { selectionStore } from "../selection/SelectionStore.ts";
import { sheetsStore } from "../sheets/SheetsStore.ts";
import { draggedRange } from "./draggedRange.ts";
import { type GestureKind, idleGesture, type SheetPosition } from "./Gesture.ts";

type Cell = readonly [row: number, column: number];

/**
 * Selects cells, or whole rows and columns from the headers. With Ctrl, a range is added to the selection, or
 * deselected.
 */
export const selectByDrag: GestureKind = {
  begin(press) {
    if (!formulaBarStore.completeEdit()) return idleGesture;
    const anchor = press.extends ? selectionStore.current.activeCell : cellOf(press);
    const pressed = draggedRange(anchor, press, press);
    drawingsStore.select(undefined);
    if (`${pressed}` === "-1,-1,-1,-1") actionTable.count("SelectAllCells", "Canvas");
    const isSelected =
      press.adds && !press.extends && selectionStore.selections.some((range) => containsRange(range, pressed));
    if (press.extends)
      selectionStore.updateSelection(pressed, { updateType: press.adds ? "update-current" : "rewrite" });
    // For a selected range, only the movement of the pointer tells whether it is deselected or another range begins.
    else if (!isSelected) {
      selectionStore.updateSelection(pressed, { updateType: press.adds ? "append" : "rewrite", activeCell: anchor });
    }
    let isPending = isSelected;
    return {
      move(place) {
        const range = draggedRange(anchor, press, place);
        selectionStore.updateSelection(range, {
          updateType: isPending ? "append" : "update-current",
          activeCell: anchor,
        });
        isPending = false;
      },
      end() {
        if (isPending) selectionStore.updateSelection(pressed, { updateType: "append", activeCell: anchor });
        if (press.adds && !press.extends) takeOutSelected(press.isTouch);
      },
    };
  },

  /** Existing selections stay if they contain the cell under the pointer. */
  select(place) {
    const { activeSheetIndex } = sheetsStore;
    if (!formulaBarStore.completeEdit()) return true;
    // Completing the edit has returned to the sheet of its cell.
    sheetsStore.setActiveSheetByIndex(activeSheetIndex);
    const activeCell = cellOf(place);
    const pressed = draggedRange(activeCell, place, place);
    drawingsStore.select(undefined);
    if (!selectionStore.selections.some((range) => containsRange(range, pressed)))
      selectionStore.updateSelection(pressed, { activeCell });
    return true;
  },
};

/** Returns the cell that becomes active. In a header it is the first visible one. */
function cellOf({ row, column }: SheetPosition): Cell {
  const [top, left] = panesStore.panes.at(-1)!.range;
  const [firstTop, firstLeft] = panesStore.panes[0]!.range;
  return [row < 0 ? Math.min(top, firstTop) : row, column < 0 ? Math.min(left, firstLeft) : column];
}

/**
 * Removes the cells that were already selected both from the last range and from the selection. At least one range
 * always stays selected.
 */
function takeOutSelected(isTouch: boolean): void {
  const { ranges, active } = selectionStore.current;
  const drawn = ranges[active]!;
  const others = ranges.toSpliced(active, 1);
  if (!others.some((range) => intersectRanges(range, drawn))) return;
  const added = subtractRanges([drawn], others);
  const left = [...subtractRanges(others, [drawn]), ...added];
  const rest = left.length ? left : [drawn];
  // The active cell must not be hidden, because keys would change it unnoticed.
  const cells = (added.length ? added : rest.toReversed()).map(firstShownCell);
  const activeCell = cells.find(Boolean) ?? selectionStore.current.activeCell;
  const next = rest.findIndex((range) => containsCell(range, ...activeCell));
  selectionStore.updateSelections({ ranges: rest, active: Math.max(next, 0), activeCell });
  actionTable.count("SelectMultipleCells", "Shortcut");
  if (!isTouch) scrollStore.updateScroll(activeCell);
}

function firstShownCell(range: Range): Cell | undefined {
  const [top, left, bottom, right] = limitRangeToGrid(range);
  const map = new CellNavigator(sheetsStore.worksheet!, gridDataStore.geometry);
  const [row, column] = [map.nextVisibleLine(top - 1, "down"), map.nextVisibleLine(left - 1, "right")];
  return row !== undefined && column !== undefined && row <= bottom && column <= right ? [row, column] : undefined;
}
