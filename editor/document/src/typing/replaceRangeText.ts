import { type CursorLike, type Range, TextNode } from "@zorvy/zizove";
import { edit } from "../editing/TrackingSwitch.ts";
import { editorSelection } from "../positions/EditorSelection.ts";
import { behind } from "../positions/positions.ts";
import { deleteRange, openGap } from "./deleteRange.ts";
import { cutAtPlace, runPropsOf, textsBeside } from "./insertion.ts";
import { goOnWith, withRunProps, writable } from "./typeText.ts";

/**
 * Replaces a range by text without line breaks, within a command. The text gets the formatting of the start of the
 * range, and stays in the same links and comments. Returns the position after it.
 */
export function replaceRangeText(range: Range, text = "", { setCaret = false } = {}): CursorLike {
  const end = text ? replace(range, text) : deleteRange(range);
  if (setCaret) editorSelection.setCaret(end);
  return end;
}

/**
 * Replaces a word or a search result that hidden content divides into several ranges. The text replaces the first one.
 */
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
