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

/** Links, fields, bookmarks and the ranges of comments are pairs of marks, with their text between the two. */

export function isOpening(node: ModelTreeNode): boolean {
  return node instanceof AnchorNode || BookmarkIdentity.is(node);
}

export function isMark(node: ModelTreeNode): boolean {
  return isOpening(node) || node instanceof AnchorEndNode || BookmarkEndIdentity.is(node);
}

/** The other mark of a pair, where that stands in the document. */
export function partnerOf(mark: ModelTreeNode): ModelTreeNode | undefined {
  const partner =
    mark instanceof AnchorNode ? mark.end : mark instanceof AnchorEndNode ? mark.start : bookmarkPartner(mark);
  return partner && !partner.destroyed && partner.hasRoot ? partner : undefined;
}

function bookmarkPartner(mark: ModelTreeNode): ModelTreeNode | undefined {
  const { bookmarks } = mark.root as DocumentNode;
  if (BookmarkIdentity.is(mark)) return bookmarks.endOf(mark);
  const start = BookmarkEndIdentity.is(mark) ? bookmarks.bookmarksList.get(mark.id!) : undefined;
  return start && bookmarks.endOf(start) === mark ? start : undefined;
}

/** The links that a node stands in, the innermost first. */
export function linksAround(node: ModelTreeNode): AnchorNode[] {
  return node.hasAnchorMeta ? node.anchorMeta.findRefs(ComplexFieldHyperlinkIdentity.is) : [];
}

/** The marks of pairs in a node, or the node itself if it is one. */
export function marksIn(node: ModelTreeNode): ModelTreeNode[] {
  return (node.isLeaf ? [node] : [...nodesBetween(node.head!, node.tail!)]).filter(isMark);
}

/**
 * The paragraph or table above a block, whatever marks stand between the two. Before the first, the head of their
 * parent.
 */
export function blockBefore(block: ModelTreeNode): ModelTreeNode {
  return blockBeside(block, "prevSibling")!;
}

/** The paragraph or table beside another one, past what only marks a place. */
export function blockBeside(block: ModelTreeNode, side: "prevSibling" | "nextSibling"): ModelTreeNode | undefined {
  let beside = block[side];
  while (isPositionMarker(beside)) beside = beside![side];
  return beside;
}

/**
 * Where a mark goes whose block is deleted while its partner stays: to the nearest edge of the text that is left of the
 * pair.
 */
export function refugeFor(
  mark: ModelTreeNode,
  partner: ModelTreeNode,
  block: ModelTreeNode,
): [target: ModelTreeNode, mark: ModelTreeNode, side: "next" | "prev"] {
  const opens = isOpening(mark);
  const side = opens ? "prev" : "next";
  const walker = opens ? forwardWalker : backwardWalker;
  const edge = walker(block, ({ parent }) => ParagraphIdentity.is(parent), {
    checkForStopPropagate: (node) => node === block || isMerged(node),
  });
  const isBeyondPartner = !edge || compareNodes(edge, partner) === (opens ? Ordering.GT : Ordering.LT);
  return isBeyondPartner ? [partner, mark, side] : [edge, mark, "prev"];
}

/**
 * Whether a cell is covered by what it says itself. Where it stands tells nothing while a column goes, cell by cell.
 */
function isMerged(node: ModelTreeNode): boolean {
  return node instanceof TableCellNode && (node.continuesLeft || node.continuesAbove);
}

/** Whether the node begins a field whose result is not meant to be typed in, as that of a form's field is. */
export function isClosedField(node: unknown): node is FieldLockNode {
  return node instanceof FieldLockNode && !/^\s*FORMTEXT/.test(node.instrText.join(""));
}
