import { type Point, viewport } from "@zorvy/graphics";
import { clamp } from "@zorvy/utils";
import { type TableNode, type TableRowNode, takeTimestamp } from "@zorvy/zizove";
import { rectIncludingMerges, type TableRect } from "../../positions/TableRect.ts";
import type { HitTarget } from "../../selection/pointer/HitTarget.ts";
import { pointerInput } from "../../selection/pointer/PointerInput.ts";
import { textSelectionTool } from "../../selection/pointer/textSelectionTool.ts";
import { documentView } from "../../view/DocumentView.ts";
import { insertTableColumns } from "../structure/columns.ts";
import { canMoveLines, moveLines } from "../structure/moveLines.ts";
import { resizeRows } from "../structure/resize.ts";
import { insertTableRowsAction, rowsOf } from "../structure/rows.ts";
import { notifyIfNoneInserted } from "../tableActions.ts";
import { moveColumnBorder, rowSizesAfterBorderDrag } from "./borderDrag.ts";
import {
  type DraggableBorder,
  findSelectedWholeLines,
  type LineType,
  nearestLine,
  type ShownLine,
  tableControlsStore,
} from "./TableControlsStore.ts";
import { distanceOutside, findTableHit, type TableHit } from "./tablePages.ts";

/** Inserts a row or column at a line next to the pointer. */
export function insertAtLine({ row, column, cellArea }: TableHit, { type, index, offset }: ShownLine): void {
  if (type === "row") insertTableRowsAction(offset > row.y ? "next" : "prev", row.node);
  else {
    const rect = { ...rectIncludingMerges([cellArea!.node]), columns: [column, column] } as const;
    notifyIfNoneInserted(insertTableColumns(index > column ? "next" : "prev", rect, 1)?.size);
  }
}

/** Drags a border. A guide displays its new position until the pointer is released. */
export function dragBorder(press: MouseEvent, border: DraggableBorder): void {
  const { tablePage, row, index, offset, limits } = border;
  const axis = row ? "y" : "x";
  const start = documentView.pages!.fromScreen(press)[axis];
  const lineAt = (point: Point) => {
    const delta = clamp((point[axis] - start) / viewport.zoom.value, -limits.back, limits.forth);
    return { ...border, offset: offset + delta };
  };
  const drop = (line: ShownLine) => {
    const delta = line.offset - offset;
    if (delta && row) resizeRows(rowSizesAfterBorderDrag(row, delta, selectedRows()));
    else if (delta) moveColumnBorder(tablePage, index, delta);
  };
  runGuideDrag(press, tablePage.layout.node, { lineAt, drop });
}

function selectedRows(): TableRowNode[] {
  const lines = findSelectedWholeLines();
  return lines?.type === "row" ? rowsOf(lines.rect.table).slice(lines.rect.rows[0], lines.rect.rows[1] + 1) : [];
}

/** Drags the selected rows or columns. A guide displays their new position until the pointer is released. */
export function dragLines(press: MouseEvent, type: LineType, rect: TableRect): void {
  const isRowAxis = type === "row";
  const lineAt = (point: Point) => {
    const distanceOf = (tableHit: TableHit) => Math.max(...distanceOutside(tableHit));
    const [tableHit] = tableControlsStore.tablePages
      .filter(({ layout }) => layout.node === rect.table)
      .map((tablePage) => findTableHit(tablePage, point))
      .sort((a, b) => distanceOf(a) - distanceOf(b));
    const line = tableHit && nearestLine(tableHit, type);
    return line && canMoveLines(rect, { isRowAxis, index: line.index }) ? line : undefined;
  };
  const drop = ({ index }: ShownLine) => moveLines(rect, { isRowAxis, index });
  runGuideDrag(press, rect.table, { lineAt, drop, movesContent: true });
}

interface GuideDrag {
  lineAt(point: Point): ShownLine | undefined;
  drop(line: ShownLine): void;
  readonly movesContent?: boolean;
}

/**
 * Runs a drag that only moves a guide until the pointer is released. Dropping does nothing if the table has changed
 * since the press. Without a move, the press is treated as a click in the text: many borders are invisible, and
 * controls can cover other text.
 */
function runGuideDrag(press: MouseEvent, table: TableNode, { lineAt, drop, movesContent }: GuideDrag): void {
  if (press.button !== 0) return;
  const seen = takeTimestamp();
  const find = ({ scrollPaneXY }: HitTarget) =>
    table.destroyed || table.changedAt > seen ? undefined : lineAt(scrollPaneXY);
  const cancel = () => (tableControlsStore.guide = undefined);
  pointerInput.follow(press, {
    movesContent,
    click: (hit) => void textSelectionTool.press!(hit),
    move: (hit) => (tableControlsStore.guide = find(hit)),
    cancel,
    drop(hit) {
      cancel();
      const line = find(hit);
      if (line) drop(line);
    },
  });
}
