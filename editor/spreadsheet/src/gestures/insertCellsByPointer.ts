import { formulaReferencesStore } from "../cellEditor/FormulaReferencesStore.ts";
import { rangePickStore } from "../fields/RangePickStore.ts";
import { selectionStore } from "../selection/SelectionStore.ts";
import { draggedRange } from "./draggedRange.ts";
import type { GestureKind, SheetPosition } from "./Gesture.ts";

/**
 * While a range field has the focus, or a formula needs a range, cells are inserted there instead of being selected.
 */
export const insertCellsByPointer: GestureKind = {
  begin(press) {
    const isField = rangePickStore.receiver !== undefined;
    if (!isField && !formulaReferencesStore.canInsertRange) return undefined;
    if (!isField && press.adds) formulaReferencesStore.addArgument();
    const target = isField ? rangePickStore : formulaReferencesStore;
    const point = (place: SheetPosition) =>
      target.insertRange(selectionStore.includeMergedCells(draggedRange([press.row, press.column], press, place)));
    point(press);
    return { move: point, end: () => isField && rangePickStore.apply() };
  },
};
