import { type CursorLike, Range, TextIdentity, TextNode } from "@zorvy/zizove";
import { splitTextAtRangeEdges } from "../editing/splitText.ts";
import { edit, trackingSwitch } from "../editing/TrackingSwitch.ts";
import { editorSelection } from "../places/EditorSelection.ts";
import { before, behind, cursorAt, offsetOf } from "../places/places.ts";
import { deleteRange } from "./deleteRange.ts";
import { runPropsOf } from "./insertion.ts";
import { withRunProps, writable } from "./typeText.ts";

/**
 * Puts a text of one line in the place of a range, within a command. It looks like the beginning of the range, and stands in the
 * same links and comments. Returns the place behind it.
 */
export function replaceRangeText(range: Range, text = "", { setCaret = false } = {}): CursorLike {
  const end = text ? replace(range, text) : deleteRange(range);
  if (setCaret) editorSelection.setCaret(end);
  return end;
}

/** Replaces a word or a match that something hidden divides: the text takes the place of the first piece. */
export function replacePlainText([first, ...others]: readonly Range[], text: string): CursorLike {
  for (const range of others.reverse()) deleteRange(range);
  return replaceRangeText(first!, writable(text).replace(/[\t\v\r\n]/g, " "));
}

function replace(range: Range, text: string): CursorLike {
  const { from, to } = range;
  const { node } = from;
  // What is written untracked is no part of somebody's tracked change.
  if (!TextIdentity.is(node) || (node.ins && !trackingSwitch.isTracking)) {
    const whole = splitTextAtRangeEdges(range);
    const added = withRunProps(TextNode.new({ value: text }), runPropsOf(node));
    edit().addToElement(whole.from.node, added, "prev");
    deleteRange(whole);
    return behind(added);
  }
  const [start, end] = [offsetOf(from), to.node === node ? offsetOf(to) : node.length];
  if (to.node !== node) deleteRange(new Range(before(node.nextSibling!), to));
  const holder = edit().replaceText(node, start, end - start, text);
  return cursorAt(holder, (holder === node ? start : 0) + text.length);
}
