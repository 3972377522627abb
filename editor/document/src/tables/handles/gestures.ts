import { type Point, viewport } from "@zorvy/core";
import { followDrag } from "@zorvy/editor-shared";
import { clamp } from "@zorvy/utils";
import { insertTableColumns } from "../structure/columns.ts";
import { canMoveLines, moveLines } from "../structure/moveLines.ts";
import { resizeRows } from "../structure/resize.ts";
import { insertTableRowsAction, rowsOf } from "../structure/rows.ts";
import { rectAround, type TableRect } from "../TableRect.ts";
import { explainRefusal } from "../tableActions.ts";
import { moveColumnBorder, rowSizesAfterBorderDrag } from "./borderDrag.ts";
import {
  amongPages,
  type Border,
  fullLines,
  type LineType,
  nearestLine,
  type ShownLine,
  tableControlsStore,
} from "./TableControlsStore.ts";
import { distanceOutside, findSpot, type TableSpot } from "./tablePages.ts";

/** Inserts a row or a column at a line beside the spot. */
export function insertAtLine({ row, column, cellArea }: TableSpot, { type, index, offset }: ShownLine): void {
  if (type === "row") explainRefusal(insertTableRowsAction(offset > row.y ? "next" : "prev", row.node)?.length);
  else {
    const rect = { ...rectAround([cellArea!.node]), columns: [column, column] } as const;
    explainRefusal(insertTableColumns(index > column ? "next" : "prev", rect, 1)?.size);
  }
}

/** Moves a guide with the pointer, and the border to where that is let go. */
export function dragBorder(down: PointerEvent, border: Border): void {
  const { tablePage, row, index, limits } = border;
  const axis = row ? "y" : "x";
  const start = amongPages(down)[axis];
  const deltaAt = (point: Point) =>
    clamp((amongPages(point)[axis] - start) / viewport.zoom.value, -limits.back, limits.forth);
  followDrag(down, {
    move: (point) => (tableControlsStore.guide = { ...border, offset: border.offset + deltaAt(point) }),
    end: () => (tableControlsStore.guide = undefined),
    drop(point) {
      const delta = deltaAt(point);
      if (!delta) return;
      if (!row) return moveColumnBorder(tablePage, index, delta);
      const { type, rect } = fullLines() ?? {};
      const selected = type === "row" ? rowsOf(rect!.table).slice(rect!.rows[0], rect!.rows[1] + 1) : [];
      resizeRows(rowSizesAfterBorderDrag(row, delta, selected));
    },
  });
}

/** Shows where the selected rows or columns would go, and moves them there when they are let go. */
export function dragLines(down: PointerEvent, type: LineType, rect: TableRect): void {
  const isRowAxis = type === "row";
  const lineAt = (point: Point) => {
    const distanceOf = (spot: TableSpot) => Math.max(...distanceOutside(spot));
    const [spot] = tableControlsStore.tablePages
      .filter(({ layout }) => layout.node === rect.table)
      .map((tablePage) => findSpot(tablePage, amongPages(point)))
      .sort((a, b) => distanceOf(a) - distanceOf(b));
    const line = spot && nearestLine(spot, type);
    return line && canMoveLines(rect, { isRowAxis, index: line.index }) ? line : undefined;
  };
  followDrag(down, {
    move: (point) => (tableControlsStore.guide = lineAt(point)),
    end: () => (tableControlsStore.guide = undefined),
    drop(point) {
      const line = lineAt(point);
      if (line) moveLines(rect, { isRowAxis, index: line.index });
    },
  });
}
