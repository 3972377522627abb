import { type CursorLike, type Range, TextNode } from "@zorvy/zizove";
import { edit } from "../editing/TrackingSwitch.ts";
import { editorSelection } from "../positions/EditorSelection.ts";
import { cursorAfter } from "../positions/positions.ts";
import { deleteRange, deleteToGap } from "./deleteRange.ts";
import { runPropsOf, splitAtPosition, textsNextTo } from "./insertion.ts";
import { insertIntoMatchingText, removeInvalidCharacters, withRunProps } from "./typeText.ts";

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
  return replaceRangeText(first!, removeInvalidCharacters(text).replace(/[\t\v\r\n]/g, " "));
}

function replace(range: Range, text: string): CursorLike {
  const rPr = runPropsOf(range.from.node);
  const { caret, position: place = caret } = deleteToGap(range, () => true, true);
  const end = insertIntoMatchingText(text, textsNextTo(place), rPr);
  return (
    end ??
    cursorAfter(edit().addToElement(splitAtPosition(place), withRunProps(TextNode.new({ value: text }), rPr), "prev"))
  );
}
