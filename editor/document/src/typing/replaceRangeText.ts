import { type CursorLike, Range, TextIdentity, TextNode } from "@zorvy/zizove";
import { edit } from "../editing/CommandSet.ts";
import { splitTextAt } from "../editing/splitText.ts";
import { editorSelection } from "../selection/EditorSelection.ts";
import { before, behind, cursorAt, offsetOf } from "../selection/places.ts";
import { deleteRange } from "./deleteRange.ts";
import { runPropsOf } from "./insertion.ts";
import { withRunProps } from "./typeText.ts";

/**
 * Puts a text of one line in the place of a range, within a command. It looks like the beginning of the range, and stands in the
 * same links and comments. Answers the place behind it.
 */
export function replaceRangeText(range: Range, text = "", { setCaret = false } = {}): CursorLike {
  const end = text ? replace(range, text) : deleteRange(range);
  if (setCaret) editorSelection.setCaret(end);
  return end;
}

function replace(range: Range, text: string): CursorLike {
  const { from, to } = range;
  const { node } = from;
  if (!TextIdentity.is(node)) {
    const added = edit().addToElement(
      splitTextAt(from),
      withRunProps(TextNode.new({ value: text }), runPropsOf(node)),
      "prev",
    );
    deleteRange(range);
    return behind(added);
  }
  const [start, end] = [offsetOf(from), to.node === node ? offsetOf(to) : node.length];
  if (to.node !== node) deleteRange(new Range(before(node.nextSibling!), to));
  const holder = edit().replaceText(node, start, end - start, text);
  return cursorAt(holder, (holder === node ? start : 0) + text.length);
}
