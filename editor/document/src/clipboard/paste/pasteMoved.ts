import { ParagraphGlyphIdentity, Range } from "@zorvy/zizove";
import { command } from "../../editing/command.ts";
import { trackingSwitch } from "../../editing/TrackingSwitch.ts";
import { editorSelection } from "../../positions/EditorSelection.ts";
import { paragraphOf, startOf, toCaretPosition } from "../../positions/positions.ts";
import { isIndexInRange, rangesOfRect, type TableRect } from "../../positions/TableRect.ts";
import { canMoveLines, moveLines } from "../../tables/structure/moveLines.ts";
import { copyRangesToModelFragment } from "../copy/copyRanges.ts";
import type { RestoreCut } from "../cutToMove.ts";
import { isInOrNextTo } from "../drag/isInOrNextTo.ts";
import { moveTextRange } from "../drag/moveTextRange.ts";
import { rowPositionAtCaret } from "../rowPositionAtCaret.ts";
import { type PasteOptions, pasteFragment } from "./pasteFragment.ts";

/**
 * Moves the original of cut content to the caret instead of pasting a copy. In a shared document, this preserves
 * simultaneous edits of other users. Returns whether that was possible.
 */
export function pasteMoved(bringBack: RestoreCut, options?: PasteOptions): boolean {
  return editorSelection.caret !== undefined && bringBack((cut, isPasted) => moveToCaret(cut, isPasted, options));
}

const moveToCaret = command(
  { actionName: "paste" },
  (cut: Range | TableRect, isPasted: boolean, options?: PasteOptions) => {
    if (isPasted) return copyToCaret(cut instanceof Range ? [cut] : rangesOfRect(cut), options);
    if (!(cut instanceof Range)) return moveRowsToCaret(cut);
    const { from: target } = editorSelection.first;
    // The content may have been restored at the caret.
    if (isInOrNextTo(cut, target)) editorSelection.select([cut]);
    else moveTextRange(target, [cut]);
    const { to } = editorSelection.last;
    // Whole paragraphs are never after the last one, so there is always a next sibling.
    editorSelection.setCaret(
      ParagraphGlyphIdentity.is(to.node) ? startOf(paragraphOf(to).nextSibling!) : toCaretPosition(to),
    );
    return true;
  },
);

function copyToCaret(ranges: readonly Range[], options?: PasteOptions): boolean {
  const fragment = copyRangesToModelFragment(ranges, !trackingSwitch.isTracking);
  if (fragment) pasteFragment(fragment, options);
  return fragment !== undefined;
}

/** Moves rows to where copies would be pasted, and moves the caret after them. */
function moveRowsToCaret(rect: TableRect): boolean {
  // The caret's row may only have existed because the table had no other.
  const line = { isRowAxis: true, index: rowPositionAtCaret(rect.table.meta.colsCount)?.index ?? rect.rows[0] };
  const isThere = isIndexInRange([rect.rows[0], rect.rows[1] + 1], line.index);
  if (!isThere && !canMoveLines(rect, line)) return false;
  moveLines(rect, line);
  return true;
}
