import { command } from "../../editing/command.ts";
import { validGridOf } from "../../positions/availableWidth.ts";
import { editorSelection } from "../../positions/EditorSelection.ts";
import { startOf } from "../../positions/positions.ts";
import {
  gridPositionsIn,
  gridPositionsOf,
  indexCountOf,
  selectedRect,
  type TableRect,
  visibleCellsIn,
} from "../../positions/TableRect.ts";
import { changeTableStructure } from "./changeTableStructure.ts";
import { discardCellWidths } from "./grid.ts";
import { moveCellContent } from "./moveCellContent.ts";
import { copyBorder } from "./partBorders.ts";
import { applySpanChanges } from "./spans.ts";

/** Whether a rectangle contains several cells, has no gaps, and no merged cell extends beyond it. */
export function canMerge(rect: TableRect): boolean {
  const areas = visibleCellsIn(rect);
  const size = indexCountOf(rect.rows) * indexCountOf(rect.columns);
  return areas.length > 1 && gridPositionsIn(rect).length === size && areas.flatMap(gridPositionsOf).length === size;
}

/** Merges the selected cells. The new cell contains their text in reading order. */
export const mergeCells = command({ actionName: "mergeCells" }, () => {
  const rect = selectedRect();
  if (!rect || !canMerge(rect)) return;
  const { table } = rect;
  changeTableStructure(table, false, () => {
    const places = gridPositionsIn(rect);
    const [node, ...others] = places.map(({ positionNode }) => positionNode);
    const colSpan = indexCountOf(rect.columns);
    for (const position of places) {
      if (position.gridColumn !== rect.columns[0]) continue;
      copyBorder(position.positionNode, "right", position.neighbourAt(0, colSpan - 1)!.positionNode);
    }
    // Also moves the content of empty cells, because another user may be typing there at the same time.
    for (const cell of others) moveCellContent(node!, cell)();
    applySpanChanges([{ node: node!, tableCellSpanSize: { colSpan, rowSpan: indexCountOf(rect.rows) } }]);
    editorSelection.setCaret(startOf(node!));
  });
});

/** Splits the merged cells in the selection. Their text stays in the first cell. */
export const unmergeCells = command({ actionName: "unmergeCells" }, () => {
  const rect = selectedRect();
  const merged = rect ? visibleCellsIn(rect).filter(({ isMerged }) => isMerged) : [];
  if (!rect || !merged.length) return;
  changeTableStructure(rect.table, false, () => {
    const tableCellSpanSize = { colSpan: 1, rowSpan: 1 };
    applySpanChanges(
      merged.flatMap(gridPositionsOf).map(({ positionNode }) => ({ node: positionNode, tableCellSpanSize })),
    );
    if (validGridOf(rect.table)) discardCellWidths(rect.table);
  });
});
