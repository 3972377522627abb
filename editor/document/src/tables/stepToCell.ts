import type { Side } from "../editing/PlainCommands.ts";
import { editorSelection } from "../places/EditorSelection.ts";
import { startOf } from "../places/places.ts";
import { cellOf } from "../places/TableRect.ts";
import { insertTableRowsAction } from "./structure/rows.ts";

/**
 * Tab and Shift+Tab in a table: they put the caret into the next cell that shows, or into the one before. Behind the
 * last cell, a row is added.
 */
export function stepToCell(side: Side): void {
  const place = cellOf(editorSelection.last.head.node)?.effectiveMeta?.origin;
  if (!place) return;
  const { matrix } = place.grid;
  const step = side === "next" ? 1 : -1;
  for (let row = place.rowIndex; matrix[row]; row += step) {
    const ahead = matrix[row]!.filter(
      ({ isVisible, colIndex }) => isVisible && (row !== place.rowIndex || (colIndex - place.colIndex) * step > 0),
    );
    const next = side === "next" ? ahead[0] : ahead.at(-1);
    if (!next) continue;
    editorSelection.setCaret(startOf(next.positionNode));
    return;
  }
  if (side === "next") insertTableRowsAction(side, matrix.findLast((row) => row.length)![0]!.positionNode.tableRow);
}
