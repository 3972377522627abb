import {
  BreakIdentity,
  type BreakNode,
  hasVisibleContent,
  type ModelTreeNode,
  ParagraphGlyphIdentity,
  ParagraphIdentity,
  type ParagraphNode,
  Range,
  SectionIdentity,
  type SectionNode,
} from "@zorvy/zizove";
import { commandManager } from "../editing/CommandManager.ts";
import { command } from "../editing/command.ts";
import { edit, trackingSwitch } from "../editing/TrackingSwitch.ts";
import { leaveList } from "../lists/leaveList.ts";
import { isListItem } from "../lists/listDefinitions.ts";
import { editorSelection } from "../positions/EditorSelection.ts";
import {
  characterAfter,
  characterBefore,
  cursorAfter,
  cursorBefore,
  isAtEndOfParagraph,
  isAtStartOfParagraph,
  paragraphMarkBefore,
  paragraphOf,
} from "../positions/positions.ts";
import { rangeBetween } from "../positions/rangeBetween.ts";
import { wordMoveTarget } from "../selection/words.ts";
import { deleteRange, deleteToGap } from "./deleteRange.ts";
import { captureRunProps, deleteSelection, setCaretInGap } from "./insertion.ts";

const deleting = { nature: "deleting" } as const;

/**
 * Backspace: deletes the selection or, at a caret, the previous character, a page break, the list label or the previous
 * paragraph mark.
 */
export const deleteBackward = command({ actionName: "deleteBackward", ...deleting }, () => {
  const { caret } = editorSelection;
  if (!caret) return deleteSelected();
  const character = characterBefore(caret);
  if (character) {
    const getRunProps = captureRunProps(character.from.node);
    const gap = deleteToGap(new Range(character.from, character.to));
    setCaretInGap({ ...gap, caret: characterBefore(gap.caret)?.to ?? gap.caret }, getRunProps());
    return;
  }
  const paragraph = paragraphOf(caret);
  const mark = paragraphMarkBefore(paragraph);
  if (isListItem(paragraph)) {
    commandManager.separateStep();
    const bareBreak = mark && findLoneBreak(mark.parent!);
    // The break was inserted to move the item to the next page, so the item keeps its number.
    if (bareBreak) editorSelection.setCaret(deleteRange(new Range(cursorBefore(bareBreak), cursorAfter(mark))));
    else leaveList([paragraph]);
    return;
  }
  const above = mark?.parent?.parent;
  // The text of a cell is never joined with text outside.
  if (!mark || !(above === paragraph.parent || (SectionIdentity.is(above) && SectionIdentity.is(paragraph.parent)))) {
    if (mark && !paragraph.hasContent && ParagraphIdentity.is(paragraph.nextSibling)) deleteForward();
    return;
  }
  const isHeading = above !== paragraph.parent && (mark.parent as ParagraphNode).styleId !== paragraph.styleId;
  // If a section begins with a heading, deleting the section break doesn't join the heading with the previous text.
  if (isHeading && hasVisibleContent(paragraph) && !trackingSwitch.isTracking)
    edit().joinWithNext(above as SectionNode);
  else editorSelection.setCaret(deleteRange(Range.fromNode(mark)));
});

/** Returns the page or column break in a paragraph if there is nothing else. */
function findLoneBreak({ firstChild, lastChild }: ModelTreeNode): BreakNode | undefined {
  return firstChild?.nextSibling === lastChild && BreakIdentity.is(firstChild) ? firstChild : undefined;
}

/** Delete: deletes the selection or, at a caret, the next character or the paragraph mark. */
export const deleteForward = command({ actionName: "deleteForward", ...deleting }, () => {
  const { caret } = editorSelection;
  if (!caret) return deleteSelected();
  const { from, to } = characterAfter(caret);
  const end = commandManager.keep(to);
  const getRunProps = captureRunProps(from.node);
  const gap = deleteToGap(new Range(from, to));
  // Text that is marked as deleted stays, so the caret has to move past it.
  const { node } = end.cursor;
  const isPassed = node.del && end.cursor.direction === to.direction;
  const next = ParagraphGlyphIdentity.is(node) ? cursorBefore(node.parent!.nextSibling!) : end.cursor;
  setCaretInGap(isPassed ? { ...gap, caret: next } : gap, getRunProps());
});

/**
 * Deletes the selection or, at a caret, up to the next word boundary. At the edge of a paragraph, works like Backspace
 * or Delete.
 */
export const deleteWord = command({ actionName: "deleteWord", ...deleting }, (side: "left" | "right") => {
  const { caret } = editorSelection;
  const isAtEdge = caret && (side === "left" ? isAtStartOfParagraph : isAtEndOfParagraph)(caret);
  if (!caret || isAtEdge) return side === "left" ? deleteBackward() : deleteForward();
  const target = commandManager.keep(wordMoveTarget(caret, side)!);
  const range = rangeBetween(caret, target.cursor);
  const getRunProps = captureRunProps(range.from.node);
  const gap = deleteToGap(range);
  // Text that is marked as deleted stays, so the caret has to move past it.
  setCaretInGap(side === "right" ? { ...gap, caret: target.cursor } : gap, getRunProps());
});

/** Each deleted selection is a separate undo step, unlike single characters deleted in a row. */
function deleteSelected(): void {
  commandManager.separateStep();
  deleteSelection();
}
