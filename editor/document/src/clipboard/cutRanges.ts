import { type ModelTreeNode, peekOwnStyles, type Range } from "@zorvy/zizove";
import { command } from "../editing/command.ts";
import { editorSelection } from "../places/EditorSelection.ts";
import { startOf, takesPlace } from "../places/places.ts";
import { leavesIn, selectedCells } from "../places/selectedNodes.ts";
import { isWithin, rectOfCells } from "../places/TableRect.ts";
import { hasWholeRows, removeRowsOf } from "../tables/structure/rows.ts";
import { settledInPlace } from "../tracking/newRevision.ts";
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
  const words = ranges.map(widenRange).toReversed();
  const openGaps = () => words.map((range) => openGap(range));
  const gaps = words.some(hasChanges) ? settledInPlace(openGaps) : openGaps();
  if (isSelected) goOnIn(gaps.at(-1)!, lookNow());
});

/**
 * Whether something is proposed in a range, and not just all of it. Its copy says what that would come to, so it can't
 * take the place of the old words when a move is rejected.
 */
function hasChanges(range: Range): boolean {
  const words = [...leavesIn(range)].filter(takesPlace);
  const isChanged = (word: ModelTreeNode) => word.del !== undefined || peekOwnStyles(word)?.change !== undefined;
  return words.some(isChanged) || new Set(words.map(({ ins }) => ins !== undefined)).size > 1;
}
