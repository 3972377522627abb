/*
 * Turns the checker's suggestions for one misspelt word into menu entries that share one action
 * and differ in the replacement they carry.
 */
import { type Action, actionChoice, type Entry } from "@zorvy/editor-shared";
import type { SpellingErrorEntry } from "@zorvy/zizove";
import { autoSpellcheck } from "./AutoSpellcheck.ts";
import { t } from "./messages.ts";
import { correctSpelling } from "./spellingCommands.ts";

const correct: Action<[SpellingErrorEntry, string]> = {
  name: "correctSpelling",
  edits: true,
  run: (options) => correctSpelling(...options),
};

/** Returns the suggestions for a misspelt word, for the context menu. */
export async function suggestionEntries(entry: SpellingErrorEntry): Promise<Entry[]> {
  const words = await autoSpellcheck.checker.suggest(entry);
  // Without suggestions, a single disabled entry tells the user so. The word itself only fills the
  // place of the replacement.
  if (!words.length)
    return [actionChoice(correct, [entry, entry.word], { label: t("no_suggestions"), isDisabled: true })];
  return words.map((word) => actionChoice(correct, [entry, word], { label: word }));
}
