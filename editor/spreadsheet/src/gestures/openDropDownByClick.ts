/*
 * Opens the value list of a cell when its drop-down button is clicked. The selecting is left to
 * the gesture of selectByDrag, while this one tracks whether the pointer has left the pressed
 * cell.
 */
import { mergeIndexOf } from "@zorvy/sheet-operations";
import { sheetsStore } from "../sheets/SheetsStore.ts";
import { valueListStore } from "../valueLists/ValueListStore.ts";
import type { GestureKind, SheetPosition } from "./Gesture.ts";
import { selectByDrag } from "./selectByDrag.ts";

/** A click on the drop-down button of a cell selects the cell and opens its list. */
export const openDropDownByClick: GestureKind = {
  cursorAt: (place) => (isOnButton(place) ? "default" : undefined),

  begin(press) {
    if (press.adds || press.extends || !isOnButton(press)) return undefined;
    const selection = selectByDrag.begin(press)!;
    let isClick = true;
    return {
      move(place) {
        // Once false this stays false, so returning to the pressed cell doesn't make it a click
        // again.
        isClick &&= place.row === press.row && place.column === press.column;
        selection.move(place);
      },
      end() {
        selection.end?.();
        if (isClick && valueListStore.source) void valueListStore.open();
      },
    };
  },
};

function isOnButton({ point, row, column }: SheetPosition): boolean {
  if (row < 0 || column < 0 || !sheetsStore.worksheet) return false;
  // A merged cell is looked up by its whole range, any other cell by a range of one cell.
  const cell = mergeIndexOf(sheetsStore.worksheet).at(row, column)?.range ?? [row, column, row, column];
  const button = valueListStore.buttonOf(cell);
  if (!button) return false;
  const { x, y, width, height } = button;
  return point.x >= x && point.x < x + width && point.y >= y && point.y < y + height;
}
