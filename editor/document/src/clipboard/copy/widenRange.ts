import {
  type CursorLike,
  compareNodes,
  FieldLockNode,
  type ModelTreeNode,
  Ordering,
  ParagraphGlyphIdentity,
  Range,
  UnsupportedTreeNode,
} from "@zorvy/zizove";
import { isMarker, isNonFormField, isStartMarker, otherMarkerOf } from "../../editing/markers.ts";
import {
  canHoldCaret,
  cursorAfter,
  cursorBefore,
  isAtEndOfParagraph,
  isAtStartOfParagraph,
  lastNodeOf,
  offsetOf,
} from "../../positions/positions.ts";
import { leavesIn } from "../../positions/selectedNodes.ts";
import { areMarkersBalanced, markerNestingOf } from "../../typing/deleteRange.ts";

/**
 * Extends a range of text by the invisible nodes at its edges that belong to it: the markers of links, fields,
 * bookmarks and comments that it contains completely, and the floating pictures of completely selected paragraphs.
 */
export function widenRange(range: Range): Range {
  const { from, to } = range;
  if (range.isCellRange || range.isCaret || !canHoldCaret(from.node)) return range;
  const last = lastNodeOf(to.node);
  const [left, right] = withoutForm(
    range,
    offsetOf(from) ? [] : emptyNodesBeside(from.node, "prevSibling"),
    to.index < to.node.size ? [] : emptyNodesBeside(last, "nextSibling"),
  );
  const reaches = (mark: ModelTreeNode, edge: ModelTreeNode, side: Ordering, beyond: ModelTreeNode[]) => {
    const otherMarker = otherMarkerOf(mark);
    const near = side === Ordering.GT ? left : right;
    return (
      otherMarker &&
      !near.includes(otherMarker) &&
      (beyond.includes(otherMarker) || compareNodes(otherMarker, edge) !== side)
    );
  };
  const endsParagraph = ParagraphGlyphIdentity.is(to.node) || isAtEndOfParagraph(to);
  const hasFirstWhole = isAtStartOfParagraph(from) && (endsParagraph || from.node.parent !== to.node.parent);
  const hasLastWhole = endsParagraph && (hasFirstWhole || from.node.parent !== to.node.parent);
  const first = left.findLast(
    (node) => hasFirstWhole || (isStartMarker(node) && reaches(node, last, Ordering.GT, right)),
  );
  const end = right.findLast(
    (node) => hasLastWhole || (isMarker(node) && !isStartMarker(node) && reaches(node, from.node, Ordering.LT, left)),
  );
  const ends: [CursorLike, CursorLike] = [first ? cursorBefore(first) : from, end ? cursorAfter(end) : to];
  return new Range(...ends);
}

/**
 * Excludes the markers of a content control or form field around the range, and all markers outside it, unless the
 * whole paragraph is selected. Moving the text then leaves the empty control or field for another value.
 */
function withoutForm(range: Range, left: ModelTreeNode[], right: ModelTreeNode[]): [ModelTreeNode[], ModelTreeNode[]] {
  const start = left.findIndex((node) =>
    node instanceof FieldLockNode ? right.includes(node.end) && !isNonFormField(node) : markerNestingOf(node) > 0,
  );
  const opening = left[start];
  if (!opening || ParagraphGlyphIdentity.is(range.to.node)) return [left, right];
  const end =
    opening instanceof FieldLockNode
      ? right.indexOf(opening.end)
      : right.findIndex((node) => markerNestingOf(node) < 0);
  const isAround =
    end >= 0 && areMarkersBalanced([...leavesIn(range)].filter((node) => node instanceof UnsupportedTreeNode));
  return isAround ? [left.slice(0, start), right.slice(0, end)] : [left, right];
}

/** Returns the invisible nodes on one side of a node, the nearest first. */
function emptyNodesBeside(start: ModelTreeNode, side: "prevSibling" | "nextSibling"): ModelTreeNode[] {
  const nodes: ModelTreeNode[] = [];
  for (let node = start[side]; node && !node.isSentinel && !node.length && !canHoldCaret(node); node = node[side]) {
    nodes.push(node);
  }
  return nodes;
}
