/*
 * Lets the user drag a selected block of cells by its frame. While the pointer moves, the gesture
 * only works out a target range of the same size and previews it through the drag store. The sheet
 * changes at release, when the source range is pasted onto the target.
 */
import {
  isWholeColumns,
  isWholeRows,
  MAX_COLUMNS,
  MAX_ROWS,
  type Range,
  type RangePath,
  toA1Text,
} from "@zorvy/ranges";
import { buildClipboardRange } from "@zorvy/sheet-operations";
import { clamp } from "@zorvy/utils";
import { PasteTarget } from "../clipboard/paste/PasteTarget.ts";
import { dragStore } from "../grid/DragStore.ts";
import { selectionStore } from "../selection/SelectionStore.ts";
import { sheetsStore } from "../sheets/SheetsStore.ts";
import type { GestureKind, SheetPlace } from "./Gesture.ts";
import { isOnFrame } from "./isOnFrame.ts";
import { selectByDrag } from "./selectByDrag.ts";

/** Dragging the frame of the selection moves its cells to another place, or with Ctrl copies them. Formulas follow a move. */
export const moveByBorder: GestureKind = {
  cursorAt: (place) => (isOnBorder(place) ? "move" : undefined),

  begin(press) {
    if (!isOnBorder(press)) return undefined;
    const source = selectionStore.selection;
    const [top, left, bottom, right] = source;
    // The grip is the offset of the pressed cell within the selection. A press beyond the
    // selection counts as its nearest cell: with rows 2 to 4 selected, a press on row 5 gives the
    // offset 2.
    const grip = [clamp(press.row, top, bottom) - top, clamp(press.column, left, right) - left] as const;
    let target: Range | undefined;
    return {
      move({ row, column }) {
        // The upper limit keeps the last row of the range inside the sheet. With rows 2 to 4
        // gripped at offset 1, a pointer on row 10 gives rows 9 to 11, and one on row 0 gives rows
        // 0 to 2.
        const toRow = clamp(row - grip[0], 0, MAX_ROWS - 1 - (bottom - top));
        const toColumn = clamp(column - grip[1], 0, MAX_COLUMNS - 1 - (right - left));
        target = [toRow, toColumn, toRow + bottom - top, toColumn + right - left];
        dragStore.updateDrag({ copyRange: target }, toA1Text(target));
      },
      end() {
        dragStore.resetDrag();
        // Without a target the pointer has not moved, so the press is replayed as a click that
        // selects. The ranges are separate arrays, so they are compared as text, and a drop on the
        // starting place changes nothing.
        if (!target) selectByDrag.begin(press)?.end?.();
        else if (target.join() !== source.join()) move(source, target, press.adds);
      },
      cancel: () => dragStore.resetDrag(),
    };
  },
};

function isOnBorder(place: SheetPlace): boolean {
  const { selection } = selectionStore;
  return !isWholeColumns(selection) && !isWholeRows(selection) && isOnFrame(place);
}

function move(source: Range, target: Range, isCopy: boolean): void {
  const path: RangePath = [sheetsStore.activeSheetIndex, ...source];
  const options = { cut: isCopy ? undefined : path, actionName: "DragAreaRange" };
  void new PasteTarget(target).paste(
    (context, place) => buildClipboardRange(context, path, place, { cut: !isCopy }),
    options,
  );
}
