import { command } from "../../editing/command.ts";
import { soundGridOf } from "../../positions/availableWidth.ts";
import { editorSelection } from "../../positions/EditorSelection.ts";
import { startOf } from "../../positions/positions.ts";
import { areasIn, countOf, placesIn, placesOf, selectedRect, type TableRect } from "../../positions/TableRect.ts";
import { forgetAskedWidths } from "./grid.ts";
import { moveCellContent } from "./moveCellContent.ts";
import { takeBorder } from "./partBorders.ts";
import { reshape } from "./reshape.ts";
import { applySpanChanges } from "./spans.ts";

/** Whether a rectangle contains several cells, has no gaps, and no merged cell extends beyond it. */
export function canMerge(rect: TableRect): boolean {
  const areas = areasIn(rect);
  const size = countOf(rect.rows) * countOf(rect.columns);
  return areas.length > 1 && placesIn(rect).length === size && areas.flatMap(placesOf).length === size;
}

/** Merges the selected cells. The new cell contains their text in reading order. */
export const mergeCells = command({ actionName: "mergeCells" }, () => {
  const rect = selectedRect();
  if (!rect || !canMerge(rect)) return;
  const { table } = rect;
  reshape(table, false, () => {
    const places = placesIn(rect);
    const [node, ...others] = places.map(({ positionNode }) => positionNode);
    const colSpan = countOf(rect.columns);
    for (const place of places) {
      if (place.gridColumn !== rect.columns[0]) continue;
      takeBorder(place.positionNode, "right", place.neighbourAt(0, colSpan - 1)!.positionNode);
    }
    // Also moves the content of empty cells, because another user may be typing there at the same time.
    for (const cell of others) moveCellContent(node!, cell)();
    applySpanChanges([{ node: node!, tableCellSpanSize: { colSpan, rowSpan: countOf(rect.rows) } }]);
    editorSelection.setCaret(startOf(node!));
  });
});

/** Splits the merged cells in the selection. Their text stays in the first cell. */
export const unmergeCells = command({ actionName: "unmergeCells" }, () => {
  const rect = selectedRect();
  const merged = rect ? areasIn(rect).filter(({ isMerged }) => isMerged) : [];
  if (!rect || !merged.length) return;
  reshape(rect.table, false, () => {
    const tableCellSpanSize = { colSpan: 1, rowSpan: 1 };
    applySpanChanges(merged.flatMap(placesOf).map(({ positionNode }) => ({ node: positionNode, tableCellSpanSize })));
    if (soundGridOf(rect.table)) forgetAskedWidths(rect.table);
  });
});
