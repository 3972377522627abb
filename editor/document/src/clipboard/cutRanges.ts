import { type ModelTreeNode, peekOwnStyles, type Range } from "@zorvy/zizove";
import { command } from "../editing/command.ts";
import { editorSelection } from "../positions/EditorSelection.ts";
import { canHoldCaret, startOf } from "../positions/positions.ts";
import { leavesIn, selectedCells } from "../positions/selectedNodes.ts";
import { isIndexInRange, rectAroundCells } from "../positions/TableRect.ts";
import { hasWholeRows, removeRowsOf } from "../tables/structure/rows.ts";
import { trackInPlace } from "../tracking/newRevision.ts";
import { deleteToGap } from "../typing/deleteRange.ts";
import { captureRunProps, setCaretInGap } from "../typing/insertion.ts";
import { widenRange } from "./copy/widenRange.ts";

/**
 * Deletes everything that a copy of the ranges contains, including whole rows and tables. If they are the selection,
 * leaves a caret there.
 */
export const cutRanges = command({ actionName: "cut" }, (ranges: readonly Range[]) => {
  const isSelected = editorSelection.ranges === ranges;
  const rect = ranges[0]!.isCellRange ? rectAroundCells(selectedCells(ranges)) : undefined;
  if (rect && hasWholeRows(rect)) {
    if (isSelected) editorSelection.select([]);
    const { table, rows } = rect;
    // Pasting inserts rows above that of the caret. After the last row, the caret must be outside the table.
    const after = isIndexInRange(rows, table.meta.rowsCount - 1) ? table.nextSibling : undefined;
    const caret = removeRowsOf(rect);
    if (isSelected) editorSelection.setCaret(after ? startOf(after) : caret);
    return;
  }
  const getRunProps = captureRunProps(ranges[0]!.from.node);
  const words = ranges.map(widenRange).toReversed();
  const openGaps = () => words.map((range) => deleteToGap(range));
  const gaps = words.some(hasChanges) ? trackInPlace(openGaps) : openGaps();
  if (isSelected) setCaretInGap(gaps.at(-1)!, getRunProps());
});

/**
 * Whether part of a range is a revision. A copy doesn't contain these revisions, so it can't replace the original text
 * if the move is rejected.
 */
function hasChanges(range: Range): boolean {
  const words = [...leavesIn(range)].filter(canHoldCaret);
  const isChanged = (word: ModelTreeNode) => word.del !== undefined || peekOwnStyles(word)?.change !== undefined;
  return words.some(isChanged) || new Set(words.map(({ ins }) => ins !== undefined)).size > 1;
}
