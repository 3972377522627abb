import type { TableCellNode, TableNode } from "@zorvy/zizove";
import { trackingSwitch } from "../../editing/TrackingSwitch.ts";
import { toData } from "../../instructions/snapshots.ts";
import type { IndexRange } from "../../positions/TableRect.ts";
import type { CellSide } from "../formatting/borders.ts";
import { mergedCellsAcross } from "./spans.ts";

/**
 * Copies a border from one part of a merged cell to another, within a command. In files, each border of a merged cell
 * is stored in the part at that edge, and the left and right borders of a row in its first part.
 */
export function copyBorder(part: TableCellNode, side: CellSide, from: TableCellNode): void {
  const [replaced, border] = [part, from].map((cell) =>
    cell.styles.ownStyles.getOwnTableCellStyle(`tcBorders.${side}`),
  );
  if (replaced === border) return;
  const data = border && toData(border);
  const { plain } = trackingSwitch;
  plain.updateTableCellStyles(part, { tcBorders: { [side]: undefined } });
  plain.updateTableCellStyles(part, { tcBorders: { [side]: data } });
}

/**
 * Prepares for deleting rows or columns: a merged cell that extends beyond them keeps its outer borders. This has no
 * visible effect by itself, because borders inside a merged cell aren't drawn.
 */
export function keepOuterBorders(table: TableNode, isRowAxis: boolean, [first, last]: IndexRange): void {
  for (const origin of new Set([first, last + 1].flatMap((index) => mergedCellsAcross(table, { isRowAxis, index })))) {
    const start = isRowAxis ? origin.rowIndex : origin.gridColumn;
    const end = start + (isRowAxis ? origin.rows : origin.columns) - 1;
    const isCutAtEnd = start < first;
    if (isCutAtEnd && end > last) continue;
    const [successor, outer] = isCutAtEnd ? [first - 1, end] : [last + 1, start];
    const cutSides = isCutAtEnd ? (["right"] as const) : (["left", "right"] as const);
    const sides = isRowAxis ? ([isCutAtEnd ? "bottom" : "top"] as const) : cutSides;
    for (let row = 0; row < (isRowAxis ? 1 : origin.rows); row++) {
      const partAt = (line: number) =>
        (isRowAxis ? origin.neighbourAt(line - start, 0) : origin.neighbourAt(row, line - start))!.positionNode;
      for (const side of sides) copyBorder(partAt(successor), side, partAt(outer));
    }
  }
}
