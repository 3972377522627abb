/*
 * Steps through the displayed siblings of a document, from block to block or from section to
 * section. Every function returns `undefined` at the end, which ends the loops of callers.
 */
import {
  type ModelTreeNode,
  ParagraphIdentity,
  type ParagraphNode,
  SectionIdentity,
  type SectionNode,
  TableIdentity,
  type TableNode,
} from "@zorvy/zizove";

/** The nodes that a flow of text consists of. Other siblings are markers and unsupported elements. */
export type Block = ParagraphNode | TableNode;

export function firstBlock(parent: ModelTreeNode): Block | undefined {
  return blockFrom(parent.effectiveFirstChild);
}

export function nextBlock(block: ModelTreeNode): Block | undefined {
  return blockFrom(block.effectiveNextSibling);
}

/**
 * Doesn't skip other nodes as `nextBlock` does: anything but a section directly behind ends the
 * walk.
 */
export function nextSection(section: SectionNode): SectionNode | undefined {
  const next = section.effectiveNextSibling;
  return SectionIdentity.is(next) ? next : undefined;
}

function blockFrom(node: ModelTreeNode | undefined): Block | undefined {
  while (node && !ParagraphIdentity.is(node) && !TableIdentity.is(node)) node = node.effectiveNextSibling;
  return node;
}
