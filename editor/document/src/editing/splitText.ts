import { type CursorLike, type ModelTreeNode, ParagraphGlyphIdentity, Range, TextIdentity } from "@zorvy/zizove";
import { before, behind, lastNodeOf, offsetOf } from "../places/places.ts";
import { trackingSwitch } from "./TrackingSwitch.ts";

/** Makes a place lie between two nodes, and returns the second of them. */
export function splitTextAt(cursor: CursorLike): ModelTreeNode {
  const { node } = cursor;
  const offset = offsetOf(cursor);
  if (offset <= 0 || ParagraphGlyphIdentity.is(node)) return node;
  if (TextIdentity.is(node) && offset < node.length) return trackingSwitch.plain.splitText(node, offset);
  return lastNodeOf(node).nextSibling!;
}

/** Cuts the texts in which a range begins and ends, and returns it from its first whole node to its last one. */
export function splitTextAtRangeEdges({ from, to }: Range): Range {
  const isOneNode = from.node === to.node;
  splitTextAt(to);
  const first = splitTextAt(from);
  return new Range(before(first), behind(isOneNode ? first : to.node));
}
