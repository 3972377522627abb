/*
 * Turns a drag of the line at the edge of the frozen panes into a new number of frozen rows or
 * columns. A press counts only when the line is near the pointer, and the direction, the offsets
 * and the frozen lines are then fixed for the whole drag. Moves only compute a count and show it
 * through dragStore; the workbook changes once, by a command, when the drag ends. A press that
 * never moves is handed on to selectByDrag, so a plain click on the line still selects.
 */
import type { DragPreviews } from "@zorvy/grid";
import { freezePanes } from "@zorvy/sheet-operations";
import { clamp } from "@zorvy/utils";
import { formulaBarStore } from "../cellEditor/FormulaBarStore.ts";
import { commandManager } from "../editing/CommandManager.ts";
import { dragStore } from "../grid/DragStore.ts";
import { frozenPanesStore } from "../grid/FrozenPanesStore.ts";
import { gridDataStore } from "../grid/GridDataStore.ts";
import { panesStore } from "../grid/PanesStore.ts";
import { pointerStore } from "../grid/PointerStore.ts";
import { scrollStore } from "../grid/ScrollStore.ts";
import { sheetsStore } from "../sheets/SheetsStore.ts";
import type { GestureKind } from "./Gesture.ts";
import { t } from "./messages.ts";
import { nearestLineEdge } from "./nearestLineEdge.ts";
import { selectByDrag } from "./selectByDrag.ts";

/** The maximum distance from the edge, in screen pixels. */
const REACH = 3;

/**
 * Dragging the edge of the frozen rows or columns freezes others. Without frozen ones, the edge is at the corner of the
 * headers.
 */
export const dragFreezeLine: GestureKind = {
  cursorAt: () => (edgeUnderPointer() ? "grab" : undefined),

  begin(press) {
    const type = edgeUnderPointer();
    if (!type) return undefined;
    const isOfRows = type === "row";
    const [offsets, along] = isOfRows ? [gridDataStore.rs, "y" as const] : [gridDataStore.cs, "x" as const];
    const [first, last] = isOfRows ? scrollStore.frozenRows : scrollStore.frozenColumns;
    // The preview shows the rows or columns directly after the frozen ones, so that each of them can be chosen.
    const scrollToStart = () => scrollStore.scrollTo({ [along]: 0 });
    // Stays undefined until the first move, which is how the end tells a click from a drag. Zero
    // can't mark that, because it stands for unfreezing.
    let count: number | undefined;
    return {
      move({ point }) {
        if (count === undefined) scrollToStart();
        const edge = clamp(nearestLineEdge(offsets, point[along]), first, offsets.count - 1);
        // The frozen panes can't begin after their first visible row or column.
        count = edge === first ? 0 : edge;
        const label = t(isOfRows ? "frozen_rows" : "frozen_columns", { count });
        const frozen: DragPreviews["frozen"] = [
          ...(last >= first ? [{ type, place: offsets.at(last + 1), role: "ghost" as const }] : []),
          { type, place: offsets.at(edge), role: "aim" },
        ];
        dragStore.updateDrag({ frozen, resize: { type, place: point[along], role: "accent" } }, label);
      },
      end() {
        dragStore.resetDrag();
        if (count === undefined) selectByDrag.begin(press)?.end?.();
        else if (count !== last + 1) {
          // Reached only if the count differs from the present one: with the last frozen row at
          // index 3, a drop at edge 4 writes no command.
          freeze(type, count);
          scrollToStart();
        }
      },
      cancel: () => dragStore.resetDrag(),
    };
  },
};

function edgeUnderPointer(): "row" | "column" | undefined {
  const { x, y } = pointerStore.position;
  const [corner, pane] = [panesStore.panes[0]!, panesStore.panes.at(-1)!];
  if (formulaBarStore.isEditing) return undefined;
  const isInHeaders = x < corner.x || y < corner.y;
  // An existing line is grabbed over the cells, not in the headers. Without one, only the header
  // of the same direction reacts.
  const isOn = (distance: number, isFrozen: boolean, isInOwnHeader: boolean) =>
    Math.abs(distance) <= REACH && (isFrozen ? !isInHeaders : isInOwnHeader);
  // Columns are tested first, so they win where both lines cross.
  if (isOn(x - pane.x, frozenPanesStore.numFrozenColumns > 0, y < corner.y)) return "column";
  return isOn(y - pane.y, frozenPanesStore.numFrozenRows > 0, x < corner.x) ? "row" : undefined;
}

function freeze(type: "row" | "column", count: number): void {
  // Both counts go into one command, so the direction that isn't dragged is passed on unchanged.
  const { numFrozenRows, numFrozenColumns } = frozenPanesStore;
  const counts =
    type === "row" ? { numFrozenRows: count, numFrozenColumns } : { numFrozenRows, numFrozenColumns: count };
  commandManager.change({ actionName: "FreezePanes" }, (context) =>
    freezePanes(context, sheetsStore.activeSheetIndex, counts),
  );
}
