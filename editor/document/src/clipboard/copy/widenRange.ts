import {
  type CursorLike,
  compareNodes,
  type ModelTreeNode,
  Ordering,
  ParagraphGlyphIdentity,
  Range,
} from "@zorvy/zizove";
import { isMark, isOpening, partnerOf } from "../../editing/pairs.ts";
import {
  before,
  behind,
  isAtEndOfParagraph,
  isAtStartOfParagraph,
  lastNodeOf,
  offsetOf,
  takesPlace,
} from "../../places/places.ts";

/**
 * A range of text with what takes no place at its edges and goes where the text goes: the marks of a link, a field, a bookmark
 * or a comment of which it has all, and the floating pictures of a paragraph of which it has all.
 */
export function widenRange(range: Range): Range {
  const { from, to } = range;
  if (range.isCellRange || range.isCaret || !takesPlace(from.node)) return range;
  const last = lastNodeOf(to.node);
  const left = offsetOf(from) ? [] : emptyNodesBeside(from.node, "prevSibling");
  const right = to.index < to.node.size ? [] : emptyNodesBeside(last, "nextSibling");
  const reaches = (mark: ModelTreeNode, edge: ModelTreeNode, side: Ordering, beyond: ModelTreeNode[]) => {
    const partner = partnerOf(mark);
    const near = side === Ordering.GT ? left : right;
    return partner && !near.includes(partner) && (beyond.includes(partner) || compareNodes(partner, edge) !== side);
  };
  const endsParagraph = ParagraphGlyphIdentity.is(to.node) || isAtEndOfParagraph(to);
  const hasFirstWhole = isAtStartOfParagraph(from) && (endsParagraph || from.node.parent !== to.node.parent);
  const hasLastWhole = endsParagraph && (hasFirstWhole || from.node.parent !== to.node.parent);
  const first = left.findLast((node) => hasFirstWhole || (isOpening(node) && reaches(node, last, Ordering.GT, right)));
  const end = right.findLast(
    (node) => hasLastWhole || (isMark(node) && !isOpening(node) && reaches(node, from.node, Ordering.LT, left)),
  );
  const ends: [CursorLike, CursorLike] = [first ? before(first) : from, end ? behind(end) : to];
  return new Range(...ends);
}

/** From the nearest on. */
function emptyNodesBeside(start: ModelTreeNode, side: "prevSibling" | "nextSibling"): ModelTreeNode[] {
  const nodes: ModelTreeNode[] = [];
  for (let node = start[side]; node && !node.isSentinel && !node.length && !takesPlace(node); node = node[side]) {
    nodes.push(node);
  }
  return nodes;
}
