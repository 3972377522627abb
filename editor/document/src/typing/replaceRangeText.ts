import { type CursorLike, type Range, TextNode } from "@zorvy/zizove";
import { edit } from "../editing/TrackingSwitch.ts";
import { editorSelection } from "../places/EditorSelection.ts";
import { behind } from "../places/places.ts";
import { deleteRange, openGap } from "./deleteRange.ts";
import { cutAtPlace, runPropsOf, textsBeside } from "./insertion.ts";
import { goOnWith, withRunProps, writable } from "./typeText.ts";

/**
 * Puts a text of one line in the place of a range, within a command. It looks like the beginning of the range, and
 * stands in the same links and comments. Returns the place behind it.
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
  const rPr = runPropsOf(range.from.node);
  const { caret, place = caret } = openGap(range, () => true, true);
  const end = goOnWith(text, textsBeside(place), rPr);
  return (
    end ?? behind(edit().addToElement(cutAtPlace(place), withRunProps(TextNode.new({ value: text }), rPr), "prev"))
  );
}
