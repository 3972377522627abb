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
import { lastNodeOf, paragraphOf } from "./places.ts";

/**
 * The children of paragraphs that a range reaches, in order: those at its ends even if it has only a part of them, the
 * marks of paragraphs, and what shows nothing. Of a caret, the node that it leans on.
 */
export function* leavesIn({ from, to, isCellRange }: Range): Generator<ModelTreeNode> {
  const last = isCellRange ? to.node.tail : lastNodeOf(to.node);
  for (let node: ModelTreeNode | undefined = from.node; node; node = nextNodeInDocument(node)) {
    if (ParagraphIdentity.is(node.parent) && node !== node.parent.head) yield node;
    if (node === last) return;
  }
}

/** The paragraphs that the selection touches, each once. */
export function selectedParagraphs(ranges = editorSelection.ranges): ParagraphNode[] {
  return [...paragraphsIn(ranges)];
}

/** The paragraphs that the selection touches, one by one, for callers that may not need them all. */
export function* paragraphsIn(ranges = editorSelection.ranges): Generator<ParagraphNode> {
  let last: ParagraphNode | undefined;
  for (const range of ranges) {
    for (const node of leavesIn(range)) {
      const paragraph = paragraphOf({ node, index: 0 });
      if (paragraph !== last) yield (last = paragraph);
    }
  }
}

/** The selected paragraphs. Of several that tracked changes show as one, the one whose formatting shows. */
export function paragraphsToFormat(): ParagraphNode[] {
  return selectedParagraphs().map((paragraph) => paragraph.effectiveStyles.base as ParagraphNode);
}

/** The cells of a selection of cells row by row, with those that merged cells cover. */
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
