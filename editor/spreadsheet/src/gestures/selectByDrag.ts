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
import { selectionStore } from "../selection/SelectionStore.ts";
import { SheetMap } from "../selection/SheetMap.ts";
import { sheetsStore } from "../sheets/SheetsStore.ts";
import { type GestureKind, idleGesture, type SheetPlace } from "./Gesture.ts";
import { rangeBetween } from "./rangeBetween.ts";

type Cell = readonly [row: number, column: number];

/** Selects cells, and from the headers whole rows and columns. With Ctrl a range is added, or taken out again. */
export const selectByDrag: GestureKind = {
  begin(press) {
    if (!formulaBarStore.completeEdit()) return idleGesture;
    const anchor = press.extends ? selectionStore.current.activeCell : cellOf(press);
    const pressed = rangeBetween(anchor, press, press);
    drawingsStore.select(undefined);
    if (`${pressed}` === "-1,-1,-1,-1") actionTable.count("SelectAllCells", "Canvas");
    const isSelected =
      press.adds && !press.extends && selectionStore.selections.some((range) => containsRange(range, pressed));
    if (press.extends)
      selectionStore.updateSelection(pressed, { updateType: press.adds ? "update-current" : "rewrite" });
    // Whether a selected range is to be taken out or begins another one shows only when the pointer moves.
    else if (!isSelected) {
      selectionStore.updateSelection(pressed, { updateType: press.adds ? "append" : "rewrite", activeCell: anchor });
    }
    let isPending = isSelected;
    return {
      move(place) {
        const range = rangeBetween(anchor, press, place);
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

  /** What is selected already stays so. */
  select(place) {
    const { activeSheetIndex } = sheetsStore;
    if (!formulaBarStore.completeEdit()) return true;
    // The end of an edit shows the sheet of its cell.
    sheetsStore.setActiveSheetByIndex(activeSheetIndex);
    const activeCell = cellOf(place);
    const pressed = rangeBetween(activeCell, place, place);
    drawingsStore.select(undefined);
    if (!selectionStore.selections.some((range) => containsRange(range, pressed)))
      selectionStore.updateSelection(pressed, { activeCell });
    return true;
  },
};

/** The cell that becomes active. In a header it is the first one in sight. */
function cellOf({ row, column }: SheetPlace): Cell {
  const [top, left] = panesStore.panes.at(-1)!.range;
  const [firstTop, firstLeft] = panesStore.panes[0]!.range;
  return [row < 0 ? Math.min(top, firstTop) : row, column < 0 ? Math.min(left, firstLeft) : column];
}

/**
 * Takes what was selected before out of the range that was drawn last, and out of the selection. Something always stays
 * selected.
 */
function takeOutSelected(isTouch: boolean): void {
  const { ranges, active } = selectionStore.current;
  const drawn = ranges[active]!;
  const others = ranges.toSpliced(active, 1);
  if (!others.some((range) => intersectRanges(range, drawn))) return;
  const added = subtractRanges([drawn], others);
  const left = [...subtractRanges(others, [drawn]), ...added];
  const rest = left.length ? left : [drawn];
  // Keys would change a hidden cell unseen.
  const cells = (added.length ? added : rest.toReversed()).map(firstShownCell);
  const activeCell = cells.find(Boolean) ?? selectionStore.current.activeCell;
  const next = rest.findIndex((range) => containsCell(range, ...activeCell));
  selectionStore.updateSelections({ ranges: rest, active: Math.max(next, 0), activeCell });
  actionTable.count("SelectMultipleCells", "Shortcut");
  if (!isTouch) scrollStore.updateScroll(activeCell);
}

function firstShownCell(range: Range): Cell | undefined {
  const [top, left, bottom, right] = limitRangeToGrid(range);
  const map = new SheetMap(sheetsStore.worksheet!, gridDataStore.geometry);
  const [row, column] = [map.lineBeyond(top - 1, "down"), map.lineBeyond(left - 1, "right")];
  return row !== undefined && column !== undefined && row <= bottom && column <= right ? [row, column] : undefined;
}
