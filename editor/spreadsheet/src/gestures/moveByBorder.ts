import { isWholeColumns, isWholeRows, MAX_COLUMNS, MAX_ROWS, type Range } from "@zorvy/ranges";
import { buildClipboardRange } from "@zorvy/sheet-operations";
import { clamp } from "@zorvy/utils";
import { formulaBarStore } from "../cellEditor/FormulaBarStore.ts";
import { changeCells } from "../editing/changeCells.ts";
import { dragStore } from "../grid/DragStore.ts";
import { gridDataStore } from "../grid/GridDataStore.ts";
import { scrollStore } from "../grid/ScrollStore.ts";
import { selectionStore } from "../grid/SelectionStore.ts";
import { sheetsStore } from "../sheets/SheetsStore.ts";
import type { GestureKind, SheetPlace } from "./Gesture.ts";

/** How near to the frame the pointer has to be, in pixels of the screen. */
const REACH = 3;

/** Dragging the frame of the selection moves its cells to another place. Formulas that read them follow. */
export const moveByBorder: GestureKind = {
  cursorAt: (place) => (isOnBorder(place) ? "move" : undefined),

  begin(press) {
    if (!isOnBorder(press)) return undefined;
    const source = selectionStore.selection;
    const [top, left, bottom, right] = source;
    const grip = [clamp(press.row, top, bottom) - top, clamp(press.column, left, right) - left] as const;
    let target: Range = source;
    return {
      move({ row, column }) {
        const toRow = clamp(row - grip[0], 0, MAX_ROWS - 1 - (bottom - top));
        const toColumn = clamp(column - grip[1], 0, MAX_COLUMNS - 1 - (right - left));
        target = [toRow, toColumn, toRow + bottom - top, toColumn + right - left];
        dragStore.updateDrag({ copyRange: target });
      },
      end() {
        dragStore.resetDrag();
        if (target.join() !== source.join()) move(source, target);
      },
      cancel: () => dragStore.resetDrag(),
    };
  },
};

function isOnBorder({ point, row, column }: SheetPlace): boolean {
  const { selection, isMultiselection } = selectionStore;
  if (row < 0 || column < 0 || isMultiselection || formulaBarStore.isEditing) return false;
  if (isWholeColumns(selection) || isWholeRows(selection)) return false;
  const { cs, rs } = gridDataStore;
  const reach = REACH / scrollStore.zoom;
  const [left, top, right, bottom] = [
    cs.at(selection[1]),
    rs.at(selection[0]),
    cs.at(selection[3] + 1),
    rs.at(selection[2] + 1),
  ];
  const isWithin = (grown: number) =>
    point.x >= left - grown && point.x <= right + grown && point.y >= top - grown && point.y <= bottom + grown;
  return isWithin(reach) && !isWithin(-reach);
}

function move(source: Range, target: Range): void {
  const sheet = sheetsStore.activeSheetIndex;
  const isDone = changeCells(
    "DragAreaRange",
    [
      [sheet, ...source],
      [sheet, ...target],
    ],
    (context) => buildClipboardRange(context, [sheet, ...source], [sheet, ...target], { cut: true }),
  );
  if (!isDone) return;
  const { activeCell } = selectionStore.current;
  const shift = [target[0] - source[0], target[1] - source[1]] as const;
  selectionStore.updateSelection(target, { activeCell: [activeCell[0] + shift[0], activeCell[1] + shift[1]] });
}
