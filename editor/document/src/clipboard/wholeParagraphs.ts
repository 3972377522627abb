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
import { PlainText } from "../places/PlainText.ts";
import { endOf, isAtEndOfParagraph, isAtStartOfParagraph, markBefore, paragraphOf, startOf } from "../places/places.ts";
import { isWritten } from "../tracking/newRevision.ts";
import { joinWithNextParagraph } from "../typing/deleteRange.ts";

/**
 * Whether a range has all of its paragraphs, if need be without the last mark: who selects a clause up to its full stop
 * means the clause. A cell has to keep a paragraph, so the only one of it is just words.
 */
export function hasWholeParagraphs(range: Range): boolean {
  const { from, to, isCellRange } = range;
  const container = to.node.parent!.parent!;
  if (isCellRange || range.isCaret || from.node.parent!.parent !== container || !isAtStartOfParagraph(from))
    return false;
  if (TableCellIdentity.is(container) && container.firstChild === container.lastChild) return false;
  // A picture alone is no clause.
  return (
    ParagraphGlyphIdentity.is(to.node) ||
    (isAtEndOfParagraph(to) && (from.node !== to.node || TextIdentity.is(to.node)))
  );
}

/**
 * Whether whole paragraphs stay ones at a place, as they do at both ends of another one's text. Within a line they are
 * a part of that.
 */
export function isBesideText(place: CursorLike): boolean {
  return (isAtStartOfParagraph(place) || isAtEndOfParagraph(place)) && !isEmpty(paragraphOf(place));
}

/** Whether a paragraph says nothing, or only what is deleted. One that is deleted itself doesn't count. */
export function isEmpty(paragraph: ParagraphNode): boolean {
  return !paragraph.glyphNode.del && !PlainText.of(paragraph).text;
}

/**
 * Takes away the empty paragraph of a place, within a command, if the user has begun that as a tracked change: it was
 * only made for what goes there now, or has gone. Returns the place beside the next text, or the given one if nothing
 * was to be done.
 */
export function leaveNewLine(place: CursorLike): CursorLike {
  const line = paragraphOf(place);
  if (!trackingSwitch.isTracking || hasVisibleContent(line)) return place;
  const { prevSibling: above, nextSibling: below } = line;
  const isBegun = (paragraph: ModelTreeNode) => isWritten(paragraph.tail!.ins) && !paragraph.tail!.del;
  if (ParagraphIdentity.is(below) && isBegun(line)) {
    edit().joinWithNext(line);
    return leaveNewLine(startOf(below));
  }
  if (!ParagraphIdentity.is(above) || !isBegun(above)) return place;
  edit().joinWithNext(above);
  return leaveNewLine(above.destroyed ? startOf(line) : endOf(above));
}

/**
 * Takes away the paragraph out of which all words have gone elsewhere, within a command. Where a text has to end with
 * its mark, the paragraph above ends it.
 */
export function dropEmptied(paragraph: ParagraphNode): void {
  if (paragraph.destroyed || !paragraph.hasRoot || !isEmpty(paragraph)) return;
  const place = startOf(paragraph);
  if (leaveNewLine(place) !== place) return;
  if (!paragraph.isLastParagraph) {
    // Deleted words can't go into the table behind them.
    if (trackingSwitch.isTracking) edit().joinWithNext(paragraph);
    else joinWithNextParagraph(paragraph);
    return;
  }
  let mark = markBefore(paragraph);
  // A paragraph that is deleted is going to end nothing.
  if (trackingSwitch.isTracking) while (mark?.del) mark = markBefore(mark.parent!);
  const above = mark?.parent as ParagraphNode | undefined;
  if (above?.parent === paragraph.parent) joinWithNextParagraph(above!);
  else if (isListItem(paragraph)) leaveList([paragraph]);
}
