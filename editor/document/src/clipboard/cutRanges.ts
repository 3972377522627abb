import type { Range } from "@zorvy/zizove";
import { command } from "../editing/command.ts";
import { editorSelection } from "../places/EditorSelection.ts";
import { startOf } from "../places/places.ts";
import { selectedCells } from "../places/selectedNodes.ts";
import { isWithin, rectOfCells } from "../places/TableRect.ts";
import { hasWholeRows, removeRowsOf } from "../tables/structure/rows.ts";
import { openGap } from "../typing/deleteRange.ts";
import { goOnIn, lookOf } from "../typing/insertion.ts";
import { widenRange } from "./copy/widenRange.ts";

/**
 * Deletes all that a copy of some ranges has, whole rows and tables too. Where they are the selection, a caret is left
 * of that.
 */
export const cutRanges = command({ actionName: "cut" }, (ranges: readonly Range[]) => {
  const isSelected = editorSelection.ranges === ranges;
  const rect = ranges[0]!.isCellRange ? rectOfCells(selectedCells(ranges)) : undefined;
  if (rect && hasWholeRows(rect)) {
    if (isSelected) editorSelection.select([]);
    const { table, rows } = rect;
    // Pasting puts rows above that of the caret, so behind the last row it has to leave the table.
    const behind = isWithin(rows, table.meta.rowsCount - 1) ? table.nextSibling : undefined;
    const caret = removeRowsOf(rect);
    if (isSelected) editorSelection.setCaret(behind ? startOf(behind) : caret);
    return;
  }
  const lookNow = lookOf(ranges[0]!.from.node);
  const gaps = ranges
    .map(widenRange)
    .toReversed()
    .map((range) => openGap(range));
  if (isSelected) goOnIn(gaps.at(-1)!, lookNow());
});
