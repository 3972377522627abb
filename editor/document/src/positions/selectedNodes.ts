import {
  type ModelTreeNode,
  nextNodeInDocument,
  ParagraphIdentity,
  type ParagraphNode,
  type Range,
  TableCellIdentity,
  type TableCellNode,
} from "@zorvy/zizove";
import { editorSelection } from "./EditorSelection.ts";
import { lastNodeOf, offsetOf, paragraphOf } from "./positions.ts";

/**
 * Yields the children of paragraphs in a range, in document order, including partly selected ones, paragraph marks and
 * invisible nodes. For a caret, yields the node that its cursor refers to.
 */
export function* leavesIn({ from, to, isCellRange }: Range): Generator<ModelTreeNode> {
  const last = isCellRange ? to.node.tail : lastNodeOf(to.node);
  for (let node: ModelTreeNode | undefined = from.node; node; node = nextNodeInDocument(node)) {
    if (ParagraphIdentity.is(node.parent) && node !== node.parent.head) yield node;
    if (node === last) return;
  }
}

/** Returns a test for nodes that are completely within a range. */
export function isWhollyIn(range: Range): (node: ModelTreeNode) => boolean {
  const { from, to } = range;
  const leaves = new Set(leavesIn(range));
  return (node) =>
    leaves.has(node) && (node !== from.node || !offsetOf(from)) && (node !== to.node || offsetOf(to) >= node.length);
}

/** Returns the paragraphs that the selection touches, without duplicates. */
export function selectedParagraphs(ranges = editorSelection.ranges): ParagraphNode[] {
  return [...paragraphsIn(ranges)];
}

/** Like `selectedParagraphs`, but lazy. */
export function* paragraphsIn(ranges = editorSelection.ranges): Generator<ParagraphNode> {
  let last: ParagraphNode | undefined;
  for (const range of ranges) {
    for (const node of leavesIn(range)) {
      const paragraph = paragraphOf({ node, index: 0 });
      if (paragraph !== last) yield (last = paragraph);
    }
  }
}

/**
 * Returns the selected paragraphs. If revisions display several as one, returns the one whose formatting is displayed.
 */
export function paragraphsToFormat(): ParagraphNode[] {
  return selectedParagraphs().map((paragraph) => paragraph.effectiveStyles.base as ParagraphNode);
}

/** Returns the selected cells row by row, including those covered by merged cells. */
export function selectedCells(ranges = editorSelection.ranges): TableCellNode[] {
  const cells: TableCellNode[] = [];
  for (const { from, to } of ranges) {
    for (let node = from.node; TableCellIdentity.is(node); node = node.nextSibling!) {
      cells.push(node);
      if (node === to.node) break;
    }
  }
  return cells;
}
