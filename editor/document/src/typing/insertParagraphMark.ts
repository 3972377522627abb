import type { CursorLike, ModelTreeNode, ParagraphNode } from "@zorvy/zizove";
import { command } from "../editing/command.ts";
import { edit, trackingSwitch } from "../editing/TrackingSwitch.ts";
import { editorSelection } from "../positions/EditorSelection.ts";
import { isAtEndOfParagraph, isAtStartOfParagraph, startOf } from "../positions/positions.ts";
import { applyNextParagraphStyle } from "./applyNextParagraphStyle.ts";
import { deleteSelection, leaveFloatingPicture, splitAtCaret, typingProps } from "./insertion.ts";

/**
 * Replaces the selection by a paragraph mark, and moves the caret to the start of the new paragraph, which it returns.
 */
export const insertParagraphMark = command({ actionName: "insertParagraphMark" }, (): ParagraphNode => {
  leaveFloatingPicture();
  const caret = deleteSelection({ isBreak: true });
  const rPr = typingProps();
  const isAtEnd = isAtEndOfParagraph(caret);
  const next = findSplitNode(caret);
  const first = next.parent as ParagraphNode;
  const second = edit().splitElement(next) as ParagraphNode;
  const keepsLook = isAtEnd && !applyNextParagraphStyle(first, second);
  editorSelection.setCaret(startOf(second));
  // The second paragraph has the old mark, whose formatting stays unchanged while changes are tracked.
  if (isAtEnd && !trackingSwitch.isTracking) edit().resetRunStyles(second.glyphNode, keepsLook ? rPr : {});
  else if (keepsLook) editorSelection.typingState = { runProps: rPr };
  return second;
});

/** Returns the node before which to split a paragraph at the caret. Only valid within a command. */
export function findSplitNode(caret: CursorLike): ModelTreeNode {
  const { parent } = caret.node;
  // Bookmarks at the start or end of the text stay with it, so that links to a heading still lead there.
  if (isAtEndOfParagraph(caret)) return parent!.tail!;
  return isAtStartOfParagraph(caret) ? parent!.firstChild! : splitAtCaret(caret, { forParagraphs: true });
}
