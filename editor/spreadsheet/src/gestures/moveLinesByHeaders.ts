/*
 * Reorders whole rows or columns by dragging them. During the drag, the line edge nearest to the
 * pointer becomes the drop position, as long as dropping there would change the order. At release
 * the move is first tried on a copy to see whether it tears merged ranges, which the user has to
 * confirm. Then it is carried out as one change, and the lines are selected where they arrived.
 */
import { actionTable } from "@zorvy/editor-shared";
import {
  isWholeColumns,
  isWholeRows,
  limitRangeToGrid,
  type RangePath,
  rangeOf,
  type Span,
  WHOLE_SHEET,
} from "@zorvy/ranges";
import { InstructionContext, moveLines } from "@zorvy/sheet-operations";
import { confirmUnmerge } from "../clipboard/paste/confirmUnmerge.ts";
import { commandManager } from "../editing/CommandManager.ts";
import { changeCells } from "../editing/changeCells.ts";
import { sheetContext } from "../editing/PageSheetContext.ts";
import { dragStore } from "../grid/DragStore.ts";
import { gridDataStore } from "../grid/GridDataStore.ts";
import { selectionStore } from "../selection/SelectionStore.ts";
import { sheetsStore } from "../sheets/SheetsStore.ts";
import type { GestureKind, SheetPosition } from "./Gesture.ts";
import { isOnSelectionFrame } from "./isOnSelectionFrame.ts";
import { nearestLineEdge } from "./nearestLineEdge.ts";
import { selectByDrag } from "./selectByDrag.ts";

interface SelectedLines {
  readonly type: "row" | "column";
  /**
   * Both ends are included, so the edge after the last line has the index lines[1] + 1.
   */
  readonly lines: Span;
}

/** Dragging selected rows or columns by their headers or their frame moves them between two others. */
export const moveLinesByHeaders: GestureKind = {
  cursorAt: (place) => (selectedLinesAt(place) ? "grab" : undefined),

  begin(press) {
    const selected = press.adds || press.extends || press.isTouch ? undefined : selectedLinesAt(press);
    if (!selected) return undefined;
    const { type, lines } = selected;
    // Rows are measured along y and columns along x. From here on the gesture treats both alike.
    const [offsets, along] = type === "row" ? [gridDataStore.rs, "y" as const] : [gridDataStore.cs, "x" as const];
    // This is kept apart from the target, because a drag that ends over its own lines has moved
    // but has no target. It must not count as a click.
    let hasMoved = false;
    /** The row or column before which they would be inserted. */
    let target: number | undefined;
    return {
      move({ point }) {
        hasMoved = true;
        const edge = nearestLineEdge(offsets, point[along]);
        target = edge < lines[0] || edge > lines[1] + 1 ? edge : undefined;
        const drop = target === undefined ? {} : ({ dropIndex: target, dropPosition: "before" } as const);
        dragStore.updateDrag({ move: { type, lines, shift: point[along] - press.point[along], ...drop } });
      },
      end() {
        dragStore.resetDrag();
        if (!hasMoved) selectByDrag.begin(press)?.end?.();
        else if (target !== undefined) void move(selected, target);
      },
      cancel: () => dragStore.resetDrag(),
      movesContent: true,
    };
  },
};

/** Returns the whole rows or columns in the selection, if the pointer is on their headers or their frame. */
function selectedLinesAt(place: SheetPosition): SelectedLines | undefined {
  const { selection, isMultiselection } = selectionStore;
  const isOfRows = isWholeRows(selection);
  // Exactly one of the two must hold. If both are false the selection is a block of cells, and if
  // both are true it covers the whole sheet, which leaves no lines to move past.
  if (isMultiselection || isOfRows === isWholeColumns(selection)) return undefined;
  const [top, left, bottom, right] = limitRangeToGrid(selection);
  const lines: Span = isOfRows ? [top, bottom] : [left, right];
  // For rows, the line is the row under the pointer, and a negative column means the pointer is on
  // the row header. For columns the two swap roles.
  const [line, header] = isOfRows ? [place.row, place.column] : [place.column, place.row];
  const isOnHeader = header < 0 && line >= lines[0] && line <= lines[1];
  return isOnHeader || isOnSelectionFrame(place) ? { type: isOfRows ? "row" : "column", lines } : undefined;
}

async function move({ type, lines: [first, last] }: SelectedLines, before: number): Promise<void> {
  const sheet = sheetsStore.activeSheetIndex;
  // A bound of -1 leaves that direction open: the rows 3 to 5 of sheet 0 become [0, 3, -1, 5, -1].
  const path: RangePath = type === "row" ? [sheet, first, -1, last, -1] : [sheet, -1, first, -1, last];
  // The question comes before any change, so declining it leaves the sheet as it was.
  if (tearsMerges(path, before) && !(await confirmUnmerge({ isDrag: true }))) return;
  let arrived: RangePath | undefined;
  // The rows or columns between the old and the new position move as well.
  const name = type === "row" ? "DragRowsRange" : "DragColumnsRange";
  changeCells(name, [[sheet, ...WHOLE_SHEET]], (context) => {
    const moved = moveLines(context, path, before);
    if (moved.ok) arrived = moved.payload;
    return moved;
  });
  // This is set only if the operation succeeded. A refused move neither changes the selection nor
  // is counted.
  if (!arrived) return;
  selectionStore.selectResult(rangeOf(arrived));
  actionTable.count(name, "Canvas");
}

/** Whether the move would split merged ranges. Only the operation can tell, so it is tried out on a copy. */
function tearsMerges(path: RangePath, before: number): boolean {
  const { model } = commandManager;
  const countOf = ({ worksheet }: typeof model) => worksheet[path[0]]!.mergeCells.mergeCell.length;
  if (!countOf(model)) return false;
  const plan = new InstructionContext(model, sheetContext);
  // A torn merge shows as a lower number of merged ranges after the trial. If the trial itself
  // fails there is nothing to confirm.
  return moveLines(plan, path, before).ok && countOf(plan.model) < countOf(model);
}
