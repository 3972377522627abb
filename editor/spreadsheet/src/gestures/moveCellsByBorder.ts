/*
 * Moves or copies a dragged selection by way of the paste operation. A press on the frame creates
 * one DraggedCells object, which then answers where the cells would land for each position of the
 * pointer and whether they would replace others. Moving only updates the preview, and the drop at
 * release starts the paste.
 */
import { actionTable } from "@zorvy/editor-shared";
import { isWholeColumns, isWholeRows, toA1Text } from "@zorvy/ranges";
import { buildClipboardRange, DraggedCells } from "@zorvy/sheet-operations";
import { clamp } from "@zorvy/utils";
import { PasteTarget } from "../clipboard/paste/PasteTarget.ts";
import { confirmAction } from "../dialogs/confirmAction.ts";
import { commandManager } from "../editing/CommandManager.ts";
import { dragStore } from "../grid/DragStore.ts";
import { selectionStore } from "../selection/SelectionStore.ts";
import { sheetsStore } from "../sheets/SheetsStore.ts";
import type { GestureKind, SheetPosition } from "./Gesture.ts";
import { isOnSelectionFrame } from "./isOnSelectionFrame.ts";
import { t } from "./messages.ts";
import { selectByDrag } from "./selectByDrag.ts";

/**
 * Dragging the frame of the selection moves its cells, or copies them with Ctrl. This has the same result as cutting or
 * copying and pasting, but asks for confirmation before other cells are replaced.
 */
export const moveCellsByBorder: GestureKind = {
  cursorAt: (place) => (isOnBorder(place) ? "move" : undefined),

  begin(press) {
    if (!isOnBorder(press)) return undefined;
    const [top, left, bottom, right] = selectionStore.selection;
    // The grip is a cell of the sheet, not an offset. A press beyond the selection counts as the
    // nearest selected cell.
    const grip = [clamp(press.row, top, bottom), clamp(press.column, left, right)] as const;
    // The sheet, the range and the choice between cutting and copying are settled at the press, so
    // releasing Ctrl during the drag changes nothing.
    const dragged = new DraggedCells(
      commandManager.model,
      [sheetsStore.activeSheetIndex, top, left, bottom, right],
      grip,
      !press.adds,
    );
    let target: readonly [row: number, column: number] | undefined;
    return {
      move({ row, column }) {
        // The target is the first cell of the destination, not the one under the pointer. If only
        // the rows 4 and 9 of A4:A9 are visible and A9 is held, a pointer on A15 previews A14:A15.
        target = dragged.firstCellAt(row, column);
        const range = dragged.rangeFrom(...target);
        dragStore.updateDrag({ copyRange: range }, toA1Text(range));
      },
      end() {
        dragStore.resetDrag();
        // The first cell for the grip itself stands for the starting place, so dragging back there
        // leaves the sheet as it is. Without any movement the press acts as a click.
        if (!target) selectByDrag.begin(press)?.end?.();
        else if (target.join() !== dragged.firstCellAt(...grip).join()) drop(dragged, target);
      },
      cancel: () => dragStore.resetDrag(),
      movesContent: true,
    };
  },
};

function isOnBorder(place: SheetPosition): boolean {
  const { selection } = selectionStore;
  return !isWholeColumns(selection) && !isWholeRows(selection) && isOnSelectionFrame(place);
}

function drop(dragged: DraggedCells, [row, column]: readonly [row: number, column: number]): void {
  const { path, isCut } = dragged;
  // Only the first cell is given as the target, not a range as large as the source.
  const place = new PasteTarget([[row, column, row, column]]);
  const paste = async () => {
    const isPasted = await place.paste(
      (context, selection) => buildClipboardRange(context, path, selection, { cut: isCut }),
      { cut: isCut ? path : undefined, actionName: "DragAreaRange" },
    );
    if (isPasted) actionTable.count("DragAreaRange", "Canvas");
  };
  // The paste starts at once if nothing is replaced. Otherwise only submitting the dialog starts
  // it, so cancelling leaves the cells alone.
  if (!dragged.replacesAny(row, column)) void paste();
  else
    void confirmAction({
      title: t("replace"),
      submitText: t("replace_submit"),
      cancelText: t("cancel"),
      testId: "drag-replace-modal",
      children: t("replace_message"),
      onSubmit: () => void paste(),
    });
}
