import {
  type CursorLike,
  hasVisibleContent,
  type ModelTreeNode,
  ParagraphGlyphIdentity,
  ParagraphIdentity,
  type ParagraphNode,
  type Range,
  TableCellIdentity,
  TextIdentity,
} from "@zorvy/zizove";
import { edit, trackingSwitch } from "../editing/TrackingSwitch.ts";
import { leaveList } from "../lists/leaveList.ts";
import { isListItem } from "../lists/listDefinitions.ts";
import { PlainText } from "../positions/PlainText.ts";
import {
  endOf,
  isAtEndOfParagraph,
  isAtStartOfParagraph,
  paragraphMarkBefore,
  paragraphOf,
  startOf,
} from "../positions/positions.ts";
import { isEditableInsertion } from "../tracking/newRevision.ts";
import { joinWithNextParagraph } from "../typing/deleteRange.ts";

/**
 * Whether a range contains whole paragraphs. The last mark may be missing, because users often select a clause only up
 * to its full stop. The only paragraph of a cell doesn't count, because it can't be removed.
 */
export function hasWholeParagraphs(range: Range): boolean {
  const { from, to, isCellRange } = range;
  const container = to.node.parent!.parent!;
  if (isCellRange || range.isCaret || from.node.parent!.parent !== container || !isAtStartOfParagraph(from))
    return false;
  if (TableCellIdentity.is(container) && container.firstChild === container.lastChild) return false;
  // A single picture isn't a whole paragraph.
  return (
    ParagraphGlyphIdentity.is(to.node) ||
    (isAtEndOfParagraph(to) && (from.node !== to.node || TextIdentity.is(to.node)))
  );
}

/**
 * Whether whole paragraphs pasted at a position stay separate: at the start or end of another paragraph's text, but not
 * inside.
 */
export function isAtEdgeOfText(position: CursorLike): boolean {
  return (isAtStartOfParagraph(position) || isAtEndOfParagraph(position)) && !isEmptyParagraph(paragraphOf(position));
}

/** Whether a paragraph contains no text except deleted text. Returns `false` if its mark is deleted as well. */
export function isEmptyParagraph(paragraph: ParagraphNode): boolean {
  return !paragraph.glyphNode.del && !PlainText.of(paragraph).text;
}

/**
 * Deletes the empty paragraph at a position, within a command, if it is the user's own tracked insertion, made for the
 * content that is moved now. Returns the position next to the adjacent text, or `position` if nothing was deleted.
 */
export function removeNewParagraph(position: CursorLike): CursorLike {
  const line = paragraphOf(position);
  if (!trackingSwitch.isTracking || hasVisibleContent(line)) return position;
  const { prevSibling: above, nextSibling: below } = line;
  const isBegun = (paragraph: ModelTreeNode) => isEditableInsertion(paragraph.tail!.ins) && !paragraph.tail!.del;
  if (ParagraphIdentity.is(below) && isBegun(line)) {
    edit().joinWithNext(line);
    return removeNewParagraph(startOf(below));
  }
  if (!ParagraphIdentity.is(above) || !isBegun(above)) return position;
  edit().joinWithNext(above);
  return removeNewParagraph(above.destroyed ? startOf(line) : endOf(above));
}

/**
 * Deletes a paragraph whose whole text was moved elsewhere, within a command. If it is the last one, the previous
 * paragraph becomes the last.
 */
export function removeEmptiedParagraph(paragraph: ParagraphNode): void {
  if (paragraph.destroyed || !paragraph.hasRoot || !isEmptyParagraph(paragraph)) return;
  const position = startOf(paragraph);
  if (removeNewParagraph(position) !== position) return;
  if (!paragraph.isLastParagraph) {
    // Text that is marked as deleted can't be moved into the following table.
    if (trackingSwitch.isTracking) edit().joinWithNext(paragraph);
    else joinWithNextParagraph(paragraph);
    return;
  }
  let mark = paragraphMarkBefore(paragraph);
  // A paragraph that is marked as deleted can't become the last one.
  if (trackingSwitch.isTracking) while (mark?.del) mark = paragraphMarkBefore(mark.parent!);
  const above = mark?.parent as ParagraphNode | undefined;
  if (above?.parent === paragraph.parent) joinWithNextParagraph(above!);
  else if (isListItem(paragraph)) leaveList([paragraph]);
}
