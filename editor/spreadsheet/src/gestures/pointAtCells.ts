import { formulaReferencesStore } from "../cellEditor/FormulaReferencesStore.ts";
import { selectionStore } from "../grid/SelectionStore.ts";
import type { GestureKind, SheetPlace } from "./Gesture.ts";
import { rangeBetween } from "./rangeBetween.ts";

/** While a formula is typed that wants a range next, cells are written into it instead of being selected. */
export const pointAtCells: GestureKind = {
  begin(press) {
    if (!formulaReferencesStore.canPoint) return undefined;
    const point = (place: SheetPlace) =>
      formulaReferencesStore.point(selectionStore.widen(rangeBetween([press.row, press.column], press, place)));
    point(press);
    return { move: point };
  },
};
