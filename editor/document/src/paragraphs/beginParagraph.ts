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
  const begun = edit().addToElement(beside, emptyParagraphLike(beside), isAtStartOfParagraph(from) ? "prev" : "next");
  editorSelection.setCaret(startOf(begun));
  return begun;
});
