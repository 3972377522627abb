import { type CursorLike, type ModelTreeNode, ParagraphGlyphIdentity, Range, TextIdentity } from "@zorvy/zizove";
import { cursorAfter, cursorBefore, lastNodeOf, offsetOf } from "../positions/positions.ts";
import { trackingSwitch } from "./TrackingSwitch.ts";

/** Splits a text node if the cursor is inside. Returns the node after the cursor. */
export function splitTextAt(cursor: CursorLike): ModelTreeNode {
  const { node } = cursor;
  const offset = offsetOf(cursor);
  if (offset <= 0 || ParagraphGlyphIdentity.is(node)) return node;
  if (TextIdentity.is(node) && offset < node.length) return trackingSwitch.plain.splitText(node, offset);
  return lastNodeOf(node).nextSibling!;
}

/** Splits the text nodes at both ends of a range. Returns the range, which covers whole nodes now. */
export function splitTextAtRangeEdges({ from, to }: Range): Range {
  const isOneNode = from.node === to.node;
  splitTextAt(to);
  const first = splitTextAt(from);
  return new Range(cursorBefore(first), cursorAfter(isOneNode ? first : to.node));
}
