import {
  type CursorLike,
  type ModelTreeNode,
  ParagraphGlyphIdentity,
  Range,
  TextIdentity,
  type TextNode,
} from "@zorvy/zizove";
import { before, behind, lastNodeOf, offsetOf } from "../places/places.ts";
import { merging } from "./Merging.ts";
import { trackingSwitch } from "./TrackingSwitch.ts";

/** Makes a place lie between two nodes, and returns the second of them. */
export function splitTextAt(cursor: CursorLike): ModelTreeNode {
  const { node } = cursor;
  const offset = offsetOf(cursor);
  if (offset <= 0 || ParagraphGlyphIdentity.is(node)) return node;
  if (TextIdentity.is(node) && offset < node.length) return trackingSwitch.plain.splitText(node, offset);
  return lastNodeOf(node).nextSibling!;
}

/**
 * Returns the node with which a link or a comment is to begin: the given one, or what takes its place. What another
 * user types in front of it at the same time stays outside, in an empty text that goes when the command ends.
 */
export function partFromBefore(node: ModelTreeNode): ModelTreeNode {
  return merging.isOpenBefore(node) ? trackingSwitch.plain.splitText(node as TextNode, 0) : node;
}

/** Cuts the texts in which a range begins and ends, and returns it from its first whole node to its last one. */
export function splitTextAtRangeEdges({ from, to }: Range): Range {
  const isOneNode = from.node === to.node;
  splitTextAt(to);
  const first = splitTextAt(from);
  return new Range(before(first), behind(isOneNode ? first : to.node));
}
