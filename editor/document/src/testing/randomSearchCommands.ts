/*
 * Replaces search results and corrects or ignores spelling at random places. Both kinds of command
 * start from the plain text of the paragraph where the selection begins: a search pattern is cut
 * out of it, and a word to correct is picked from it. When nothing usable is drawn, no single
 * replacement or correction takes place.
 */
import type { SeededRandom } from "@zorvy/utils/testing";
import type { SpellingErrorEntry } from "@zorvy/zizove";
import { editorSelection } from "../positions/EditorSelection.ts";
import { OBJECT_CHARACTER, PlainText } from "../positions/PlainText.ts";
import { paragraphOf, toCaretPosition } from "../positions/positions.ts";
import { DocumentSearchController } from "../search/DocumentSearchController.ts";
import { QuickSearchEngine } from "../search/QuickSearchEngine.ts";
import { replaceResult, replaceResults } from "../search/replaceResults.ts";
import type { SearchResult } from "../search/SearchResult.ts";
import { checkableWordsOf } from "../spelling/checkableWordsOf.ts";
import { correctSpelling, ignoreSpelling } from "../spelling/spellingCommands.ts";
import type { RandomCommand } from "./randomCommands.ts";

/** Limits the duration of the tests. */
const MAX_REPLACEMENTS = 30;

const selectedText = () => PlainText.of(paragraphOf(toCaretPosition(editorSelection.first.from)));

/** Returns the matches of a few characters from the current paragraph. */
function findAny(dice: SeededRandom): SearchResult[] {
  const { text } = selectedText();
  // The start may equal the text's length, which gives an empty pattern, as an empty paragraph
  // also does. Otherwise the pattern has 1 to 12 characters, fewer at the end: in "abcde", start 3
  // and length 5 give "de".
  const start = dice.below(text.length + 1);
  const pattern = text.slice(start, start + 1 + dice.below(12));
  // `slice` counts UTF-16 units and can cut a surrogate pair in half. With the `u` flag the
  // expression matches only such halves, so whole pairs remain allowed.
  if (!pattern || pattern.includes(OBJECT_CHARACTER) || /[\n\p{Surrogate}]/u.test(pattern)) return [];
  const controller = new DocumentSearchController();
  controller.use(new QuickSearchEngine());
  return controller.findAll(pattern).slice(0, MAX_REPLACEMENTS);
}

const anyText = (dice: SeededRandom) => dice.pick(["", "aa", "новое слово", "<&>\t"]);

function anyReplacement(dice: SeededRandom): () => string {
  // Drawn once, outside the returned function, so that all results of one `replaceAll` get the
  // same text.
  const text = anyText(dice);
  return () => text;
}

/** Treats a random word of the current paragraph as misspelt. */
function atAnyWord(dice: SeededRandom, act: (entry: SpellingErrorEntry) => void): void {
  const source = selectedText();
  // The added `undefined` keeps the list from being empty. It also means that a paragraph with
  // four checkable words yields none for one of the five entries.
  const word = dice.pick([undefined, ...checkableWordsOf(source)]);
  if (!word) return;
  // Converts offsets in the plain text to positions in the document, which the spelling entry
  // needs.
  const { from, to } = source.rangeOf(word.start, word.end);
  act({ from, to, word: source.text.slice(word.start, word.end) });
}

/** The commands that change results of a search or of the spelling check. */
export const randomSearchCommands: Readonly<Record<string, RandomCommand>> = {
  replace: {
    run(dice) {
      const result = dice.pick([undefined, ...findAny(dice)]);
      // Results with a `holder` are skipped here, whereas `replaceAll` passes them on to
      // `replaceResults`.
      if (result && !result.holder) replaceResult(result, anyReplacement(dice));
    },
  },
  correctSpelling: { run: (dice) => atAnyWord(dice, (entry) => correctSpelling(entry, anyText(dice))) },
  ignoreSpelling: { isUntracked: true, run: (dice) => atAnyWord(dice, ignoreSpelling) },
  replaceAll: { run: (dice) => replaceResults(findAny(dice), anyReplacement(dice)) },
};
