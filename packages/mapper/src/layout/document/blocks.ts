import {
  type ModelTreeNode,
  ParagraphIdentity,
  type ParagraphNode,
  SectionIdentity,
  type SectionNode,
  TableIdentity,
  type TableNode,
} from "@zorvy/zizove";

/** What takes room in a flow of text. Between them stand ends of ranges, and elements that the program doesn't know. */
export type Block = ParagraphNode | TableNode;

export function firstBlock(parent: ModelTreeNode): Block | undefined {
  return blockFrom(parent.effectiveFirstChild);
}

export function nextBlock(block: ModelTreeNode): Block | undefined {
  return blockFrom(block.effectiveNextSibling);
}

export function nextSection(section: SectionNode): SectionNode | undefined {
  const next = section.effectiveNextSibling;
  return SectionIdentity.is(next) ? next : undefined;
}

function blockFrom(node: ModelTreeNode | undefined): Block | undefined {
  while (node && !ParagraphIdentity.is(node) && !TableIdentity.is(node)) node = node.effectiveNextSibling;
  return node;
}
