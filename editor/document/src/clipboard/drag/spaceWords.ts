import { type CursorLike, ParagraphGlyphIdentity, Range } from "@zorvy/zizove";
import { commandManager } from "../../editing/CommandManager.ts";
import { editorSelection } from "../../positions/EditorSelection.ts";
import { type Character, characterAfter, characterBefore } from "../../positions/positions.ts";
import { characterTextOf } from "../../selection/words.ts";
import { typeText } from "../../typing/typeText.ts";

const WORD_BEGINS = /^[\p{L}\p{N}(«“]/u;
const WORD_ENDS = /[\p{L}\p{N}.,;:!?…%)»”]$/u;
const BLANK = /^[ \u00a0]$/;

/** Whether two words are adjacent at a position without a space between them. */
function areWordsAdjacentAt(position: CursorLike): boolean {
  return (
    WORD_ENDS.test(characterTextOf(characterBefore(position))) &&
    WORD_BEGINS.test(characterTextOf(characterAfter(position)))
  );
}

/** Whether a range contains only whole words of one paragraph. */
export function hasWholeWords({ from, to, isCellRange }: Range): boolean {
  const isInLine = from.node.parent === to.node.parent && !ParagraphGlyphIdentity.is(to.node);
  return !isCellRange && isInLine && !areWordsAdjacentAt(from) && !areWordsAdjacentAt(to);
}

/** Returns the space next to some words that will be superfluous after the words are removed, or `undefined`. */
export function findSuperfluousSpace({ from, to }: Range): Character | undefined {
  const [left, right] = [characterBefore(from), characterAfter(to)];
  if (BLANK.test(characterTextOf(left)) && !WORD_BEGINS.test(characterTextOf(right))) return left;
  return BLANK.test(characterTextOf(right)) && !WORD_ENDS.test(characterTextOf(left)) ? right : undefined;
}

/** Inserts spaces between the selected words and adjacent ones, within a command. The selection doesn't change. */
export function addSpacesAroundSelection(): void {
  const { from, to } = editorSelection.first;
  const [start, end] = [from, to].map((edge) => commandManager.keep(edge));
  const touching = [start!, end!].filter(({ cursor }) => areWordsAdjacentAt(cursor));
  for (const edge of touching) {
    editorSelection.setCaret(edge.cursor);
    typeText(" ");
  }
  if (touching.length) editorSelection.select([new Range(start!.cursor, end!.cursor)]);
}
