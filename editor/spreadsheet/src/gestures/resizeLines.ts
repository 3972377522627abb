import { actionTable } from "@zorvy/editor-shared";
import { pixelsToPoints } from "@zorvy/graphics";
import { isWholeColumns, isWholeRows, limitRangeToGrid, type Span } from "@zorvy/ranges";
import { hasLockedLines, setRowsColumnsVisibility } from "@zorvy/sheet-operations";
import { clamp, ok, roundToStep } from "@zorvy/utils";
import { fitLines, type RowOrColumn, setLineSizes } from "../cells/setLineSizes.ts";
import { commandManager } from "../editing/CommandManager.ts";
import { dragStore } from "../grid/DragStore.ts";
import { gridDataStore } from "../grid/GridDataStore.ts";
import { scrollStore } from "../grid/ScrollStore.ts";
import { selectionStore } from "../selection/SelectionStore.ts";
import { sheetsStore } from "../sheets/SheetsStore.ts";
import type { GestureKind, SheetPosition } from "./Gesture.ts";
import { t } from "./messages.ts";

/** The maximum distance from an edge, in screen pixels. */
const TOLERANCE = 5;
const MIN_SIZE = 2;
const MAX_SIZE = 2000;

interface Edge {
  readonly type: RowOrColumn;
  /** The row or column before the edge. */
  readonly line: number;
}

/**
 * Dragging the edge between two headers resizes a column or row, together with all others that are selected as a whole.
 * Dragging it to zero hides them. A double click fits them to their contents.
 */
export const resizeLines: GestureKind = {
  cursorAt(place) {
    const edge = edgeAt(place);
    return edge && (edge.type === "column" ? "col-resize" : "row-resize");
  },

  begin(press) {
    const edge = edgeAt(press);
    if (!edge) return undefined;
    const { type, line } = edge;
    const offsets = type === "column" ? gridDataStore.cs : gridDataStore.rs;
    const along = type === "column" ? "x" : "y";
    const start = offsets.at(line);
    const grip = press.point[along] - offsets.at(line + 1);
    const before = offsets.sizeOf(line);
    let size = before;
    return {
      move({ point }) {
        const wanted = Math.round(point[along] - grip - start);
        size = wanted > 0 ? clamp(wanted, MIN_SIZE, MAX_SIZE) : 0;
        dragStore.updateDrag({ resize: { type, place: start + size, role: "accent" } }, labelOf(type, size));
      },
      end() {
        dragStore.resetDrag();
        if (size !== before) (size ? setSize : hide)(type, linesWith(edge), size);
      },
      cancel: () => dragStore.resetDrag(),
    };
  },

  doubleClick(place) {
    const edge = edgeAt(place);
    if (!edge) return false;
    fitToContent(edge.type, linesWith(edge));
    actionTable.count(edge.type === "column" ? "ChangeAutoSizeColumn" : "ChangeAutoSizeRow", "Canvas");
    return true;
  },
};

/**
 * Returns the header edge under the pointer, unless the sheet is protected. After hidden rows or columns, it is the
 * edge of the last hidden one.
 */
function edgeAt({ point, row, column }: SheetPosition): Edge | undefined {
  if (row < 0 === column < 0) return undefined;
  const [type, offsets, at, line]: [RowOrColumn, typeof gridDataStore.cs, number, number] =
    row < 0 ? ["column", gridDataStore.cs, point.x, column] : ["row", gridDataStore.rs, point.y, row];
  const tolerance = Math.min(TOLERANCE / scrollStore.zoom, offsets.sizeOf(line) / 3);
  const before = at - offsets.at(line) <= tolerance ? line - 1 : offsets.at(line + 1) - at <= tolerance ? line : -1;
  const isLocked = !sheetsStore.worksheet || hasLockedLines(sheetsStore.worksheet, `${type}s`);
  return before < 0 || isLocked ? undefined : { type, line: before };
}

/** Returns the row or column of the edge, or all selected ones if it is selected as a whole. */
function linesWith({ type, line }: Edge): Span[] {
  const isWhole = type === "column" ? isWholeColumns : isWholeRows;
  const side = type === "column" ? 1 : 0;
  const selected = selectionStore.selections.filter(isWhole).map((range): Span => {
    const limited = limitRangeToGrid(range);
    return [limited[side], limited[side + 2]!];
  });
  return selected.some(([first, last]) => first <= line && line <= last) ? selected : [[line, line]];
}

/** Returns the size in pixels, and in the unit of the file. */
function labelOf(type: RowOrColumn, pixels: number): string {
  return type === "column"
    ? t("column_size", { pixels, size: roundToStep(gridDataStore.toColumnWidth(pixels), 0.01) })
    : t("row_size", { pixels, size: pixelsToPoints(pixels) });
}

function setSize(type: RowOrColumn, spans: readonly Span[], size: number): void {
  const name = type === "column" ? "ChangeSizeColumn" : "ChangeSizeRow";
  commandManager.change({ actionName: name }, (context) => {
    for (const span of spans) setLineSizes(context, type, span, size);
  });
  actionTable.count(name, "Canvas");
}

/** Hides rows or columns. They stay selected, but keys don't change their cells. */
function hide(type: RowOrColumn, spans: readonly Span[]): void {
  const sheet = sheetsStore.activeSheetIndex;
  commandManager.change({ actionName: type === "column" ? "HideColumns" : "HideRows" }, (context) => {
    const results = spans.map((span) => setRowsColumnsVisibility(context, sheet, `${type}s`, span, true));
    return results.find(({ ok }) => !ok) ?? ok();
  });
  selectionStore.updateSelections({ ...selectionStore.current, wasJustHidden: true });
}

function fitToContent(type: RowOrColumn, spans: readonly Span[]): void {
  commandManager.change({ actionName: type === "column" ? "FitSizeColumn" : "FitSizeRow" }, (context) => {
    for (const span of spans) fitLines(context, type, span);
  });
}
