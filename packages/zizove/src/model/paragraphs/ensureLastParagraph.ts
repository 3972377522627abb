import { ParagraphIdentity } from "../../common/identities.ts";
import { isPositionMarker } from "../../common/isPositionMarker.ts";
import type { ModelTreeNode } from "../../common/ModelTreeNode.ts";
import { ParagraphNode } from "./ParagraphNode.ts";
import { findWrappedBlock } from "./wrappedBlocks.ts";

/**
 * Ensures that the last child of a section, cell or header is a paragraph. Markers after the last paragraph are moved
 * into it. An added paragraph isn't saved while it is empty, unless the file requires it. Returns whether a paragraph
 * was added.
 */
export function ensureLastParagraph(parent: ModelTreeNode): boolean {
  const marks: ModelTreeNode[] = [];
  let last = parent.lastChild;
  for (; last && isPositionMarker(last); last = last.prevSibling) marks.push(last);
  if (ParagraphIdentity.is(last) && !findWrappedBlock(last)) {
    for (const mark of marks.reverse()) mark.appendTo(last);
    return false;
  }
  const paragraph = new ParagraphNode();
  paragraph.unsupported = { __isAdded: true };
  parent.append(paragraph);
  return true;
}

/** Whether a paragraph was added by `ensureLastParagraph`, and can still be omitted from the file. */
export function isAddedParagraph(node: ModelTreeNode | undefined): boolean {
  if (!ParagraphIdentity.is(node) || !node.unsupported.__isAdded || node.hasContent || !node.isLastInParent)
    return false;
  let above = node.prevSibling;
  while (isPositionMarker(above)) above = above!.prevSibling;
  // After another paragraph, it is an empty line that the user wants to keep.
  return !ParagraphIdentity.is(above) || findWrappedBlock(above) !== undefined;
}
