import type { ModelTreeNode } from "@zorvy/zizove";
import { command } from "../../editing/command.ts";
import { trackingSwitch } from "../../editing/TrackingSwitch.ts";
import { validGridOf } from "../../positions/availableWidth.ts";
import { type IndexRange, indexCountOf, isIndexInRange, type TableRect } from "../../positions/TableRect.ts";
import { changeTableStructure, cutsMergedCell } from "./changeTableStructure.ts";
import { setGrid } from "./grid.ts";
import { withMarkersInOrder } from "./moveCellContent.ts";
import { isHeadingRow, rowsOf } from "./rows.ts";
import { crossesMergedCell, type GridLine } from "./spans.ts";

/**
 * Whether the rows or columns of a rectangle can be moved to a line of the grid: the line is outside them, doesn't
 * split merged cells, and all rows have cells there.
 */
export function canMoveLines({ table, rows, columns }: TableRect, line: GridLine): boolean {
  const { isRowAxis, index } = line;
  const [first, last] = isRowAxis ? rows : columns;
  if (isIndexInRange([first, last + 1], index)) return false;
  if (cutsMergedCell(table, isRowAxis, [first, last]) || crossesMergedCell(table, line)) return false;
  const { meta } = table;
  const ends = [Math.min(first, index), Math.max(last, index - 1)];
  return isRowAxis || meta.matrix.every((_, row) => ends.every((column) => meta.metaAt(row, column)));
}

/** Moves the rows or columns of a rectangle to a line of the grid if possible, and keeps them selected. */
export const moveLines = command({ actionName: "moveTableLines" }, (rect: TableRect, line: GridLine) => {
  if (!canMoveLines(rect, line)) return;
  const { table, rows, columns } = rect;
  changeTableStructure(table, false, () => {
    if (line.isRowAxis) {
      const siblings = rowsOf(table);
      if (isHeadingRow(table, line.index)) {
        const moved = siblings.slice(rows[0], rows[1] + 1);
        for (const row of moved) trackingSwitch.plain.updateTableRowStyles(row, { tblHeader: true });
      }
      return moveAmong([{ siblings, skipped: 0 }], rows, line.index);
    }
    const grid = validGridOf(table);
    const cells = table.meta.matrix.map((row) => ({
      siblings: row.map(({ positionNode }) => positionNode),
      skipped: row[0]!.gridColumn,
    }));
    moveAmong(cells, columns, line.index);
    const to = line.index > columns[0] ? line.index - indexCountOf(columns) : line.index;
    const widths = grid?.slice(columns[0], columns[1] + 1) ?? [];
    setGrid(table, grid?.toSpliced(columns[0], widths.length).toSpliced(to, 0, ...widths));
  });
});

/** The rows of a table, or the cells of a row with the number of columns that it skips at its start. */
interface SiblingList {
  readonly siblings: readonly ModelTreeNode[];
  readonly skipped: number;
}

function moveAmong(families: readonly SiblingList[], [first, last]: IndexRange, to: number): void {
  const moves = families.flatMap(({ siblings, skipped }) => {
    const next = siblings[to - skipped] ?? siblings[0]!.parent!.tail!;
    return siblings.slice(first - skipped, last + 1 - skipped).map((node) => ({ node, next }));
  });
  withMarkersInOrder(
    moves.map(({ node }) => node),
    () => {
      for (const { node, next } of moves) trackingSwitch.plain.moveToElement(next, node, "prev");
    },
  );
}
