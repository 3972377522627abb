import {
  AnchorEndNode,
  AnchorNode,
  BookmarkEndIdentity,
  BookmarkIdentity,
  backwardWalker,
  ComplexFieldHyperlinkIdentity,
  compareNodes,
  type DocumentNode,
  FieldLockNode,
  forwardWalker,
  isPositionMarker,
  type ModelTreeNode,
  nodesBetween,
  Ordering,
  ParagraphIdentity,
  TableCellNode,
} from "@zorvy/zizove";

/** Links, fields, bookmarks and comment ranges have a start marker and an end marker, with their text between them. */

export function isStartMarker(node: ModelTreeNode): boolean {
  return node instanceof AnchorNode || BookmarkIdentity.is(node);
}

export function isMarker(node: ModelTreeNode): boolean {
  return isStartMarker(node) || node instanceof AnchorEndNode || BookmarkEndIdentity.is(node);
}

/** Returns the other marker of a pair, if it is in the document. */
export function otherMarkerOf(mark: ModelTreeNode): ModelTreeNode | undefined {
  const otherMarker =
    mark instanceof AnchorNode ? mark.end : mark instanceof AnchorEndNode ? mark.start : bookmarkPartner(mark);
  return otherMarker && !otherMarker.destroyed && otherMarker.hasRoot ? otherMarker : undefined;
}

function bookmarkPartner(mark: ModelTreeNode): ModelTreeNode | undefined {
  const { bookmarks } = mark.root as DocumentNode;
  if (BookmarkIdentity.is(mark)) return bookmarks.endOf(mark);
  const start = BookmarkEndIdentity.is(mark) ? bookmarks.bookmarksList.get(mark.id!) : undefined;
  return start && bookmarks.endOf(start) === mark ? start : undefined;
}

/** Returns the links around a node, the innermost first. */
export function linksAround(node: ModelTreeNode): AnchorNode[] {
  return node.hasAnchorMeta ? node.anchorMeta.findRefs(ComplexFieldHyperlinkIdentity.is) : [];
}

/** Returns the markers in a node, or the node itself if it is a marker. */
export function markersIn(node: ModelTreeNode): ModelTreeNode[] {
  return (node.isLeaf ? [node] : [...nodesBetween(node.head!, node.tail!)]).filter(isMarker);
}

/** Returns the previous paragraph or table, skipping markers, or the parent's head if there is none. */
export function blockBefore(block: ModelTreeNode): ModelTreeNode {
  return adjacentBlock(block, "prevSibling")!;
}

/** Returns the next paragraph or table on one side of a block, skipping markers. */
export function adjacentBlock(block: ModelTreeNode, side: "prevSibling" | "nextSibling"): ModelTreeNode | undefined {
  let adjacent = block[side];
  while (isPositionMarker(adjacent)) adjacent = adjacent![side];
  return adjacent;
}

/**
 * Returns where to move a marker out of a block that is deleted while its counterpart stays: to the nearest edge of the
 * remaining text between the two.
 */
export function findMarkerDestination(
  mark: ModelTreeNode,
  otherMarker: ModelTreeNode,
  block: ModelTreeNode,
): [target: ModelTreeNode, mark: ModelTreeNode, side: "next" | "prev"] {
  const opens = isStartMarker(mark);
  const side = opens ? "prev" : "next";
  const walker = opens ? forwardWalker : backwardWalker;
  const edge = walker(block, ({ parent }) => ParagraphIdentity.is(parent), {
    checkForStopPropagate: (node) => node === block || isMerged(node),
  });
  const isBeyondPartner = !edge || compareNodes(edge, otherMarker) === (opens ? Ordering.GT : Ordering.LT);
  return isBeyondPartner ? [otherMarker, mark, side] : [edge, mark, "prev"];
}

/**
 * Whether a cell is covered according to its own data. The table's grid is unreliable while a column is deleted cell by
 * cell.
 */
function isMerged(node: ModelTreeNode): boolean {
  return node instanceof TableCellNode && (node.continuesLeft || node.continuesAbove);
}

/** Whether a node begins a field whose result users don't type in, unlike that of a text form field. */
export function isNonFormField(node: unknown): node is FieldLockNode {
  return node instanceof FieldLockNode && !/^\s*FORMTEXT/.test(node.instrText.join(""));
}
