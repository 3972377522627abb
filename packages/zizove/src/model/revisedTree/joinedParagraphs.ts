import { ParagraphIdentity, SectionIdentity, TableIdentity } from "../../common/identities.ts";
import type { ModelTreeNode } from "../../common/ModelTreeNode.ts";
import { isDisplayedUnsupportedNode } from "../inline/isDisplayedUnsupportedNode.ts";
import { isHiddenByRevision } from "../revisions/isHiddenByRevision.ts";

/** Whether two siblings are displayed as one, because the paragraph mark or section break between them is hidden. */
export function isJoinedWithNext(node: ModelTreeNode, next: ModelTreeNode): boolean {
  const sameKind = ParagraphIdentity.is(node) ? ParagraphIdentity.is(next) : bothAreSections(node, next);
  return sameKind && isHiddenByRevision(node.tail!);
}

/**
 * Whether joined paragraphs aren't displayed at all: they have no visible content, and the paragraph mark before the
 * following table is hidden.
 */
export function areParagraphsHiddenBefore(paragraphs: readonly ModelTreeNode[], next: ModelTreeNode): boolean {
  const last = paragraphs.at(-1);
  if (!TableIdentity.is(next) || !ParagraphIdentity.is(last)) return false;
  return isHiddenByRevision(last.tail!) && !paragraphs.some(hasVisibleContent);
}

function bothAreSections(a: ModelTreeNode, b: ModelTreeNode): boolean {
  return SectionIdentity.is(a) && SectionIdentity.is(b);
}

/** Returns the paragraph whose properties joined paragraphs have: the first one with visible content. */
export function getMergedParagraphStyleSource(paragraphs: readonly ModelTreeNode[]): ModelTreeNode {
  return paragraphs.find(hasVisibleContent) ?? paragraphs.at(-1)!;
}

/** Whether anything in a paragraph besides the paragraph mark takes up space. */
export function hasVisibleContent(paragraph: ModelTreeNode): boolean {
  for (let child = paragraph.head!.nextSibling!; child !== paragraph.tail; child = child.nextSibling!) {
    if ((child.length > 0 || isDisplayedUnsupportedNode(child)) && !isHiddenByRevision(child)) return true;
  }
  return false;
}
