import { ParagraphIdentity, SectionIdentity, TableIdentity } from "../../common/identities.ts";
import type { ModelTreeNode } from "../../common/ModelTreeNode.ts";
import { isShownRaw } from "../inline/isShownRaw.ts";
import { isHiddenByRevision } from "../revisions/isHiddenByRevision.ts";

/** Whether two neighbours run together, since the mark that ends the first of them is hidden. */
export function isJoinedWithNext(node: ModelTreeNode, next: ModelTreeNode): boolean {
  const sameKind = ParagraphIdentity.is(node) ? ParagraphIdentity.is(next) : bothAreSections(node, next);
  return sameKind && isHiddenByRevision(node.tail!);
}

/**
 * Whether nothing shows of paragraphs that are shown as one, since not even a mark ends them before the table that
 * follows.
 */
export function vanishBefore(paragraphs: readonly ModelTreeNode[], next: ModelTreeNode): boolean {
  const last = paragraphs.at(-1);
  if (!TableIdentity.is(next) || !ParagraphIdentity.is(last)) return false;
  return isHiddenByRevision(last.tail!) && !paragraphs.some(hasVisibleContent);
}

function bothAreSections(a: ModelTreeNode, b: ModelTreeNode): boolean {
  return SectionIdentity.is(a) && SectionIdentity.is(b);
}

/** Of paragraphs that are shown as one, the paragraph whose properties hold: the first with visible content. */
export function getMergedParagraphStyleSource(paragraphs: readonly ModelTreeNode[]): ModelTreeNode {
  return paragraphs.find(hasVisibleContent) ?? paragraphs.at(-1)!;
}

/** Whether anything of a paragraph takes room in its lines, beside its mark. */
export function hasVisibleContent(paragraph: ModelTreeNode): boolean {
  for (let child = paragraph.head!.nextSibling!; child !== paragraph.tail; child = child.nextSibling!) {
    if ((child.length > 0 || isShownRaw(child)) && !isHiddenByRevision(child)) return true;
  }
  return false;
}
