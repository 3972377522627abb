import type { TableCellNode, TableNode } from "@zorvy/zizove";
import { trackingSwitch } from "../../editing/TrackingSwitch.ts";
import { toData } from "../../instructions/snapshots.ts";
import type { Lines } from "../../places/TableRect.ts";
import type { CellSide } from "../look/borders.ts";
import { areasAcross } from "./spans.ts";

/**
 * Gives one part of a merged cell a border of another part, within a command. A file has each border of a merged cell
 * at the part on that edge, and the left and right ones of a row at its first part.
 */
export function takeBorder(part: TableCellNode, side: CellSide, from: TableCellNode): void {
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
 * Prepares for some rows or columns to go: a merged cell that reaches out of them keeps its outer borders. Within a
 * merged cell no borders are drawn, so this shows nothing as long as the rows or columns stay.
 */
export function keepOuterBorders(table: TableNode, isRowAxis: boolean, [first, last]: Lines): void {
  for (const origin of new Set([first, last + 1].flatMap((index) => areasAcross(table, { isRowAxis, index })))) {
    const start = isRowAxis ? origin.rowIndex : origin.gridColumn;
    const end = start + (isRowAxis ? origin.rows : origin.columns) - 1;
    const isCutAtEnd = start < first;
    if (isCutAtEnd && end > last) continue;
    const [heir, outer] = isCutAtEnd ? [first - 1, end] : [last + 1, start];
    const cutSides = isCutAtEnd ? (["right"] as const) : (["left", "right"] as const);
    const sides = isRowAxis ? ([isCutAtEnd ? "bottom" : "top"] as const) : cutSides;
    for (let row = 0; row < (isRowAxis ? 1 : origin.rows); row++) {
      const partAt = (line: number) =>
        (isRowAxis ? origin.neighbourAt(line - start, 0) : origin.neighbourAt(row, line - start))!.positionNode;
      for (const side of sides) takeBorder(partAt(heir), side, partAt(outer));
    }
  }
}
