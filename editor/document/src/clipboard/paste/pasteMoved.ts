import { ParagraphGlyphIdentity, Range } from "@zorvy/zizove";
import { command } from "../../editing/command.ts";
import { trackingSwitch } from "../../editing/TrackingSwitch.ts";
import { editorSelection } from "../../places/EditorSelection.ts";
import { paragraphOf, startOf, toCaret } from "../../places/places.ts";
import { isWithin, rangesOfRect, type TableRect } from "../../places/TableRect.ts";
import { canMoveLines, moveLines } from "../../tables/structure/moveLines.ts";
import { copyRangesToModelFragment } from "../copy/copyRanges.ts";
import type { BringBack } from "../cutToMove.ts";
import { moveTextRange } from "../drag/moveTextRange.ts";
import { touches } from "../drag/touches.ts";
import { rowPlaceAtCaret } from "../rowPlaceAtCaret.ts";
import { type PasteOptions, pasteFragment } from "./pasteFragment.ts";

/**
 * Puts at the caret what was cut out, itself and no copy of it. In a shared document it so keeps what other users write
 * in it at the same time. Returns whether that was possible.
 */
export function pasteMoved(bringBack: BringBack, options?: PasteOptions): boolean {
  return editorSelection.caret !== undefined && bringBack((cut, isPasted) => moveToCaret(cut, isPasted, options));
}

const moveToCaret = command(
  { actionName: "paste" },
  (cut: Range | TableRect, isPasted: boolean, options?: PasteOptions) => {
    if (isPasted) return copyToCaret(cut instanceof Range ? [cut] : rangesOfRect(cut), options);
    if (!(cut instanceof Range)) return moveRowsToCaret(cut);
    const { from: target } = editorSelection.first;
    // It may be back where it was.
    if (touches(cut, target)) editorSelection.select([cut]);
    else moveTextRange(target, [cut]);
    const { to } = editorSelection.last;
    // Whole paragraphs never go behind the last one.
    editorSelection.setCaret(ParagraphGlyphIdentity.is(to.node) ? startOf(paragraphOf(to).nextSibling!) : toCaret(to));
    return true;
  },
);

function copyToCaret(ranges: readonly Range[], options?: PasteOptions): boolean {
  const fragment = copyRangesToModelFragment(ranges, !trackingSwitch.isTracking);
  if (fragment) pasteFragment(fragment, options);
  return fragment !== undefined;
}

/** They go where copies would, and leave the caret behind them. */
function moveRowsToCaret(rect: TableRect): boolean {
  // The caret's row may only have been there while the table had no other.
  const line = { isRowAxis: true, index: rowPlaceAtCaret(rect.table.meta.colsCount)?.index ?? rect.rows[0] };
  const isThere = isWithin([rect.rows[0], rect.rows[1] + 1], line.index);
  if (!isThere && !canMoveLines(rect, line)) return false;
  moveLines(rect, line);
  return true;
}
