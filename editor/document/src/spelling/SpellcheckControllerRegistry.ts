/*
 * Hands out spell checkers that share one speller and one set of results, so a word checked for
 * one is known to the others. A checker counts towards the priorities from `instantiate` until
 * `release`. New dictionary words reach the speller before the results they make outdated are
 * dropped.
 */
import { Initable, reaction, service } from "@zorvy/signals";
import { languageSources } from "./engine/languageSources.ts";
import { SpellcheckController } from "./engine/SpellcheckController.ts";
import { SpellChecker, SpellcheckPriority, SpellingResults } from "./SpellChecker.ts";
import { userDictionary } from "./UserDictionary.ts";

/** Creates spell checkers, which share one speller and its results. */
export class SpellcheckControllerRegistry extends Initable {
  readonly speller = new SpellcheckController(languageSources);
  readonly #controllers = new Map<number, SpellChecker>();
  readonly #findings = new SpellingResults();
  #lastID = 0;

  override init(): void {
    super.init();
    reaction(
      () => userDictionary.words,
      (words, earlier) => {
        // Relies on the dictionary appending new words at the end: growing from 3 words to 5 sends
        // the last 2. On the first run `earlier` is undefined, so the whole list is sent.
        for (const word of words.slice(earlier?.length)) this.speller.addWord(word);
        this.#findings.forget();
      },
      { fireImmediately: true },
    );
  }

  instantiate(priority = SpellcheckPriority.MEDIUM): SpellChecker {
    const checker = new SpellChecker(this.speller, this.#lastID++, priority, this.#findings);
    this.#controllers.set(checker.controllerID, checker);
    return checker;
  }

  release(checker: SpellChecker): void {
    this.#controllers.delete(checker.controllerID);
    checker.stop();
  }

  isOutranked({ priority }: SpellChecker): boolean {
    return [...this.#controllers.values()].some((other) => other.priority > priority);
  }
}

export const spellcheckControllerRegistry = service(SpellcheckControllerRegistry);
