import { ParagraphIdentity } from "../../common/identities.ts";
import type { ModelTreeNode } from "../../common/ModelTreeNode.ts";
import { onlyMarksPlace } from "../../common/onlyMarksPlace.ts";
import { bareBlockOf } from "./bareBlocks.ts";
import { ParagraphNode } from "./ParagraphNode.ts";

/**
 * Sees to it that the last child of a section, a cell or a header is a paragraph, as every text ends with the mark of
 * one. Marks that follow the last paragraph move into it. A paragraph that has to be added is not written while it is
 * empty, unless the file needs it too. Tells whether one was.
 */
export function endWithParagraph(parent: ModelTreeNode): boolean {
  const marks: ModelTreeNode[] = [];
  let last = parent.lastChild;
  for (; last && onlyMarksPlace(last); last = last.prevSibling) marks.push(last);
  if (ParagraphIdentity.is(last) && !bareBlockOf(last)) {
    for (const mark of marks.reverse()) mark.appendTo(last);
    return false;
  }
  const paragraph = new ParagraphNode();
  paragraph.unsupported = { __isAdded: true };
  parent.append(paragraph);
  return true;
}

/** Whether the file has done without the paragraph, and still can. */
export function isAddedParagraph(node: ModelTreeNode | undefined): boolean {
  if (!ParagraphIdentity.is(node) || !node.unsupported.__isAdded || node.hasContent || !node.isLastInParent)
    return false;
  let above = node.prevSibling;
  while (onlyMarksPlace(above)) above = above!.prevSibling;
  // Behind another paragraph it is an empty line.
  return !ParagraphIdentity.is(above) || bareBlockOf(above) !== undefined;
}
