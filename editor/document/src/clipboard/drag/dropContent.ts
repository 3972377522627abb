/*
 * Drops dragged ranges at a target position, and for a single range of whole words also corrects
 * the spaces at both places. The positions needed after the drop are kept up to date by the
 * command manager, because each edit can shift them. A move of words is tracked as a move, while
 * the corrections of spaces are tracked in place.
 */
import { CommentRangeIdentity, type CursorLike, Ordering, Range } from "@zorvy/zizove";
import { commandManager } from "../../editing/CommandManager.ts";
import { command } from "../../editing/command.ts";
import { splitTextAt } from "../../editing/splitText.ts";
import { trackingSwitch } from "../../editing/TrackingSwitch.ts";
import { type Character, characterAfter, cursorAfter, cursorBefore } from "../../positions/positions.ts";
import { compareCursors } from "../../positions/rangeBetween.ts";
import { trackAsMove, trackInPlace } from "../../tracking/newRevision.ts";
import { deleteRange } from "../../typing/deleteRange.ts";
import { isInOrNextTo } from "./isInOrNextTo.ts";
import { copyContentTo, moveTextRange } from "./moveTextRange.ts";
import { addSpacesAroundSelection, findSuperfluousSpace, hasWholeWords } from "./spaceWords.ts";

/** Moves or copies dragged content to a position, and selects it there. Adjusts the spaces around whole words. */
export const dropContent = command(
  { actionName: "dropContent" },
  (target: CursorLike, ranges: readonly Range[], isCopy: boolean) => {
    const [range] = ranges as [Range];
    const drop = isCopy ? copyContentTo : moveTextRange;
    if (ranges.length > 1 || !hasWholeWords(range)) return void drop(target, ranges);
    // Must come before any edit, or a space would be deleted although the words stay.
    if (!isCopy && isInOrNextTo(range, target)) return;
    const dropWords = () => {
      // Only a move can leave a space too many: taking "two" out of "one two three" leaves two
      // spaces in a row.
      const space = isCopy ? undefined : findSuperfluousSpace(range);
      if (!space) {
        drop(target, ranges);
        trackInPlace(addSpacesAroundSelection);
        return;
      }
      const [position, ...edges] = [target, range.from, range.to, space.from, space.to].map((edge) =>
        commandManager.keep(edge),
      );
      const [from, to, spaceFrom, spaceTo] = edges;
      // Has to happen before the drop, while the space and the words are still adjacent.
      excludeFromComments(space, range);
      drop(position!.cursor, [new Range(from!.cursor, to!.cursor)]);
      trackInPlace(() => {
        deleteRange(new Range(spaceFrom!.cursor, spaceTo!.cursor));
        addSpacesAroundSelection();
      });
    };
    if (isCopy) dropWords();
    else trackAsMove(dropWords);
  },
);

/**
 * Removes a space from the comments on nothing but the space and the adjacent words, so that they move with the words.
 */
function excludeFromComments(space: Character, words: Range): void {
  const { node } = space.from;
  const isFirst = compareCursors(space.from, words.from) < 0;
  const [start, end] = isFirst ? [space.from, words.to] : [words.from, space.to];
  // Compares the characters that follow, so that invisible nodes between two cursors don't make
  // them differ.
  const isSame = (one: CursorLike, other: CursorLike) =>
    compareCursors(characterAfter(one).from, characterAfter(other).from) === Ordering.EQ;
  const comments = node.hasAnchorMeta ? node.anchorMeta.findRefs(CommentRangeIdentity.is) : [];
  for (const comment of comments.filter(
    (one) => isSame(cursorAfter(one), start) && isSame(cursorBefore(one.end), end),
  )) {
    // Splits between the space and the words, and moves the marker there. For a comment on " two"
    // the start marker goes after the space, and for one on "two " the end marker goes before it.
    const next = splitTextAt(isFirst ? words.from : space.from);
    trackingSwitch.plain.moveToElement(next, isFirst ? comment : comment.end, "prev");
  }
}
