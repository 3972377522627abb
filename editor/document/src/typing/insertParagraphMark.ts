import type { CursorLike, ModelTreeNode, ParagraphNode } from "@zorvy/zizove";
import { command } from "../editing/command.ts";
import { edit, trackingSwitch } from "../editing/TrackingSwitch.ts";
import { editorSelection } from "../places/EditorSelection.ts";
import { isAtEndOfParagraph, isAtStartOfParagraph, startOf } from "../places/places.ts";
import { applyNextParagraphStyle } from "./applyNextParagraphStyle.ts";
import { deleteSelection, leaveFloatingPicture, makeRoomAt, typingProps } from "./insertion.ts";

/**
 * Ends the paragraph in the place of the selection, and puts the caret at the beginning of the new one, which it
 * returns.
 */
export const insertParagraphMark = command({ actionName: "insertParagraphMark" }, (): ParagraphNode => {
  leaveFloatingPicture();
  const caret = deleteSelection({ isBreak: true });
  const rPr = typingProps();
  const isAtEnd = isAtEndOfParagraph(caret);
  const next = cutAt(caret);
  const first = next.parent as ParagraphNode;
  const second = edit().splitElement(next) as ParagraphNode;
  const keepsLook = isAtEnd && !applyNextParagraphStyle(first, second);
  editorSelection.setCaret(startOf(second));
  // The second mark is the old one: while changes are tracked, it stays as it is.
  if (isAtEnd && !trackingSwitch.isTracking) edit().resetRunStyles(second.glyphNode, keepsLook ? rPr : {});
  else if (keepsLook) editorSelection.next = { look: rPr };
  return second;
});

/** The node before which a paragraph is cut in two at a caret, within a command. */
export function cutAt(caret: CursorLike): ModelTreeNode {
  const { parent } = caret.node;
  // Bookmarks that stand before or behind all the text stay with it: a link to a heading goes on leading there.
  if (isAtEndOfParagraph(caret)) return parent!.tail!;
  return isAtStartOfParagraph(caret) ? parent!.firstChild! : makeRoomAt(caret, { forParagraphs: true });
}
