/*
 * Finds the spelling error at the caret or selection, by comparing a character's index with the
 * part of its node that each error covers.
 */
import type { CharacterRange } from "@zorvy/mapper";
import { type CursorLike, type SpellingError, TextIdentity, type TextNode } from "@zorvy/zizove";
import { editorSelection } from "../positions/EditorSelection.ts";
import { characterAfter, characterBefore } from "../positions/positions.ts";

/** Returns the part of a text node that belongs to an error. */
export function errorPartOf({ entry: { from, to } }: SpellingError, node: TextNode): CharacterRange {
  // `to` is the last character itself, so the end is one higher. For "rec" and "ieve" in two
  // nodes, the parts are 0 to 3 and 0 to 4.
  return { node, start: node === from.node ? from.index : 0, end: node === to.node ? to.index + 1 : node.length };
}

/** Returns the spelling error at the caret, or around the selection. */
export function errorAtSelection(): SpellingError | undefined {
  const { caret, kind, first } = editorSelection;
  // The character before the caret counts too, so an error is found with the caret right behind
  // its word.
  if (caret) return errorAt(characterAfter(caret).from) ?? errorAt(characterBefore(caret)?.to);
  const error = kind === "text" ? errorAt(first.from) : undefined;
  return error === errorAt(first.to) ? error : undefined;
}

function errorAt(character: CursorLike | undefined): SpellingError | undefined {
  if (!character || !TextIdentity.is(character.node)) return undefined;
  const { node, index } = character;
  return [...node.spellingErrors].find((error) => {
    const { start, end } = errorPartOf(error, node);
    return !error.ignored && index >= start && index < end;
  });
}
