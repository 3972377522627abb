import { type CursorLike, ParagraphNode, TocIdentity } from "@zorvy/zizove";
import { edit, trackingSwitch } from "../../editing/TrackingSwitch.ts";
import {
  characterAfter,
  characterBefore,
  paragraphMarkBefore,
  paragraphOf,
  startOf,
} from "../../positions/positions.ts";
import { fieldsAround } from "../fieldsAround.ts";

/**
 * Returns the position for content that is dropped or pasted at a caret, within a command. In a table of contents, it
 * would be lost with the next update, so it gets a new paragraph after the table. Any other caret is returned
 * unchanged. `forParagraphs` must be true if the content may contain whole paragraphs.
 */
export function leaveToc(caret: CursorLike, { forParagraphs = true } = {}): CursorLike {
  const line = paragraphOf(caret);
  const preceding = characterBefore(caret)?.from.node ?? paragraphMarkBefore(line);
  const contents = preceding && fieldsAround(preceding).find(TocIdentity.is);
  if (!contents) return caret;
  const { end } = contents;
  if (fieldsAround(characterAfter(caret).from.node).includes(contents)) {
    return startOf(edit().addToElement(end.parent!, new ParagraphNode()));
  }
  if (preceding.parent === line || !forParagraphs) return caret;
  // Whole paragraphs would be inserted before the line, and so before the end marker in it.
  trackingSwitch.plain.moveToElement(preceding, end, "prev");
  return startOf(line);
}
