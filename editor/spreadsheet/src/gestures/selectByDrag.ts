import { containsRange, type Range, subtractRanges } from "@zorvy/ranges";
import { formulaBarStore } from "../cellEditor/FormulaBarStore.ts";
import { drawingsStore } from "../drawings/DrawingsStore.ts";
import { panesStore } from "../grid/PanesStore.ts";
import { selectionStore } from "../selection/SelectionStore.ts";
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
    const isSelected = press.adds && selectionStore.selections.some((range) => containsRange(range, pressed));
    if (press.extends) selectionStore.updateSelection(pressed, { updateType: "update-current" });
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
        if (isPending) takeOut(pressed);
      },
    };
  },

  /** What is selected already stays so. */
  select(place) {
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

/** What is left of the selection without a range. The last range can't be taken out. */
function takeOut(range: Range): void {
  const rest = selectionStore.selections.flatMap((selected) => subtractRanges([selected], [range]));
  if (!rest.length) return;
  const [row, column] = rest.at(-1)!;
  selectionStore.updateSelections({
    ranges: rest,
    active: rest.length - 1,
    activeCell: [Math.max(row, 0), Math.max(column, 0)],
  });
}
