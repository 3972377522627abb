import type { ParagraphNode } from "@zorvy/zizove";
import { command } from "../editing/command.ts";
import { edit } from "../editing/TrackingSwitch.ts";
import { editorSelection } from "../places/EditorSelection.ts";
import { isAtStartOfParagraph, paragraphOf, startOf } from "../places/places.ts";
import { emptyParagraphLike } from "./emptyParagraphLike.ts";

/** Makes a paragraph beside the one of the caret, which stays whole, and puts the caret there. It looks like that one. */
export const beginParagraph = command({ actionName: "beginParagraph" }, (): ParagraphNode => {
  const { from } = editorSelection.first;
  const beside = paragraphOf(from);
  const begun = emptyParagraphLike(beside);
  if (isAtStartOfParagraph(from)) edit().addToElement(beside, begun, "prev");
  else if (hasTrackedBreak(beside)) edit().insertChildElement(beside.parent!.nextSibling!, begun);
  else edit().addToElement(beside, begun);
  editorSelection.setCaret(startOf(begun));
  return begun;
});

/** Whether a paragraph ends a section of which the break may go. The last mark goes with it, and a new paragraph there would, too. */
function hasTrackedBreak({ glyphNode, parent }: ParagraphNode): boolean {
  return glyphNode.isSectionSplitter() && Boolean(parent!.tail!.ins ?? parent!.tail!.del);
}
