import { ParagraphIdentity, SectionIdentity } from "../../common/identities.ts";
import type { ModelTreeNode } from "../../common/ModelTreeNode.ts";

/** Whether the reader doesn't see the node: it was inserted, or deleted, and the document is shown as before or after. */
export function isHiddenByRevision(node: ModelTreeNode): boolean {
  const { ins, del } = node;
  if ((!ins && !del) || !node.hasRoot) return false;
  const { revisions } = node.root;
  return Boolean((ins && revisions?.hidesInsertions) || (del && revisions?.hidesDeletions));
}

/** Whether two neighbours run together, since the mark that ends the first of them is hidden. */
export function isJoinedWithNext(node: ModelTreeNode, next: ModelTreeNode): boolean {
  const sameKind = ParagraphIdentity.is(node) ? ParagraphIdentity.is(next) : bothAreSections(node, next);
  return sameKind && isHiddenByRevision(node.tail!);
}

function bothAreSections(a: ModelTreeNode, b: ModelTreeNode): boolean {
  return SectionIdentity.is(a) && SectionIdentity.is(b);
}

/** Of paragraphs that are shown as one, the paragraph whose properties hold: the first with visible content. */
export function getMergedParagraphStyleSource(paragraphs: readonly ModelTreeNode[]): ModelTreeNode {
  return paragraphs.find(hasVisibleContent) ?? paragraphs.at(-1)!;
}

function hasVisibleContent(paragraph: ModelTreeNode): boolean {
  for (let child = paragraph.head!.nextSibling!; child !== paragraph.tail; child = child.nextSibling!) {
    if (child.length > 0 && !isHiddenByRevision(child)) return true;
  }
  return false;
}
