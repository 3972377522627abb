import { ParagraphIdentity } from "../../common/identities.ts";
import type { ModelTreeNode } from "../../common/ModelTreeNode.ts";
import { isEmbeddedDocument } from "../figures/embeddedDocuments.ts";
import { isEquation } from "../inline/isDisplayedUnsupportedNode.ts";
import type { UnsupportedTreeNode } from "../inline/UnsupportedTreeNode.ts";
import { peekOwnStyles } from "../styles/peekOwnStyles.ts";
import { ParagraphNode } from "./ParagraphNode.ts";

/** Wraps an equation or embedded document in a paragraph. In the file, it is a sibling of paragraphs. */
export function wrapBlockInParagraph(block: UnsupportedTreeNode): ParagraphNode {
  const paragraph = new ParagraphNode();
  paragraph.unsupported = { __isAroundBlock: true, __tags: block.unsupported.__tags };
  paragraph.prepend(block);
  return paragraph;
}

/**
 * Returns the only content of a paragraph from `wrapBlockInParagraph`, which is written without the paragraph. Returns
 * `undefined` if there is other content, or if either has formatting or revisions, which need the paragraph.
 */
export function findWrappedBlock(node: ModelTreeNode | undefined): ModelTreeNode | undefined {
  if (!ParagraphIdentity.is(node) || !node.unsupported.__isAroundBlock) return undefined;
  const { firstChild: block, glyphNode: mark } = node;
  if (!block || !(isEquation(block.unsupported) || isEmbeddedDocument(block.unsupported))) return undefined;
  if (block.nextSibling !== mark) return undefined;
  const saysMore = [node, block, mark].some((part) => {
    const { pPr, rPr, change } = peekOwnStyles(part) ?? {};
    return pPr || rPr || change || part.ins || part.del || part.change;
  });
  return saysMore ? undefined : block;
}
