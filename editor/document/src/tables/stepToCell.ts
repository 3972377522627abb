import type { Side } from "../editing/PlainCommands.ts";
import { editorSelection } from "../positions/EditorSelection.ts";
import { startOf } from "../positions/positions.ts";
import { cellOf } from "../positions/TableRect.ts";
import { insertTableRowsAction } from "./structure/rows.ts";

/** Moves the caret to the next or previous visible cell, for Tab and Shift+Tab. After the last cell, adds a row. */
export function stepToCell(side: Side): void {
  const position = cellOf(editorSelection.last.head.node)?.effectiveMeta?.origin;
  if (!position) return;
  const { matrix } = position.grid;
  const step = side === "next" ? 1 : -1;
  for (let row = position.rowIndex; matrix[row]; row += step) {
    const ahead = matrix[row]!.filter(
      ({ isVisible, colIndex }) =>
        isVisible && (row !== position.rowIndex || (colIndex - position.colIndex) * step > 0),
    );
    const next = side === "next" ? ahead[0] : ahead.at(-1);
    if (!next) continue;
    editorSelection.setCaret(startOf(next.positionNode));
    return;
  }
  if (side === "next") insertTableRowsAction(side, matrix.findLast((row) => row.length)![0]!.positionNode.tableRow);
}
