import type { ParagraphNode, Snapshot } from "@zorvy/zizove";
import { commandManager } from "../editing/CommandManager.ts";
import { commandSet, edit } from "../editing/CommandSet.ts";
import { command } from "../editing/command.ts";
import { editorSelection } from "../selection/EditorSelection.ts";
import { isAtEndOfParagraph, isAtStartOfParagraph, startOf } from "../selection/places.ts";
import { deleteSelection, makeRoomAt, typingProps } from "./insertion.ts";

/** Ends the paragraph in the place of the selection, and puts the caret at the beginning of the new one, which it answers. */
export const insertParagraphMark = command({ actionName: "insertParagraphMark" }, (): ParagraphNode => {
  const caret = deleteSelection();
  const rPr = typingProps();
  const isAtEnd = isAtEndOfParagraph(caret);
  const { parent } = caret.node;
  // Bookmarks that stand before or behind all the text stay with it: a link to a heading goes on leading there.
  const next = isAtEnd ? parent!.tail! : isAtStartOfParagraph(caret) ? parent!.firstChild! : makeRoomAt(caret);
  const first = next.parent as ParagraphNode;
  const second = edit().splitElement(next) as ParagraphNode;
  if (isAtEnd) applyNextParagraphStyle(first, second, rPr);
  editorSelection.setCaret(startOf(second));
  return second;
});

/** An empty paragraph goes on in the formatting that was typed in, unless the style names another one to follow it. */
function applyNextParagraphStyle(first: ParagraphNode, second: ParagraphNode, rPr: Snapshot): void {
  const { styles } = commandManager.document;
  const style = styles.getById(first.styleId);
  const following = styles.getById(style?.next) ?? style;
  // The paragraph is new, so nothing about it is a change to track.
  const { commands } = commandSet;
  if (following !== style) {
    const styleId = following === styles.getDefault("paragraph") ? undefined : following!.styleId;
    commands.updateParagraphStyles(second, { styleId });
  }
  commands.resetRunStyles(second.glyphNode, following === style ? rPr : undefined);
}
