import { toastStore } from "@zorvy/design-system/core";
import { logger } from "@zorvy/signals";
import type { ParagraphNode, SpellingError, SpellingErrorEntry } from "@zorvy/zizove";
import { PlainText } from "../positions/PlainText.ts";
import { applySpellingErrors } from "./applySpellingErrors.ts";
import { type CheckableWord, checkableWordsOf, dictionaryFor, dictionaryFormOf } from "./checkableWordsOf.ts";
import type { SpellcheckController } from "./engine/SpellcheckController.ts";
import type { SpellcheckLanguage } from "./engine/SpellcheckEngine.ts";
import { t } from "./messages.ts";

/** While a checker exists, the background work of those with lower priority is suspended. */
export enum SpellcheckPriority {
  MEDIUM = 0,
  HIGH = 1,
}

export interface ScanResult {
  readonly status: "complete" | "stopped" | "failed";
  /** In document order, without ignored errors. */
  readonly spellingErrors: readonly SpellingError[];
}

/** The errors marked in a paragraph, and its words that hadn't been checked at that time. */
interface Marking {
  readonly errors: readonly SpellingError[];
  readonly unknown: readonly CheckableWord[];
}

/** The results shared by all checkers. Valid until the dictionary changes. */
export class SpellingResults {
  /** Whether a word is misspelt, by its `keyOf`. */
  readonly verdicts = new Map<string, boolean>();
  markings = new WeakMap<PlainText, Marking>();

  forget(): void {
    for (const [form, isMisspelt] of this.verdicts) if (isMisspelt) this.verdicts.delete(form);
    this.markings = new WeakMap();
  }
}

const MAX_SUGGESTIONS = 5;

/** Checks paragraphs, and marks their misspelt words. Created by `spellcheckControllerRegistry`. */
export class SpellChecker {
  #scans = 0;

  constructor(
    readonly speller: SpellcheckController,
    readonly controllerID: number,
    readonly priority: SpellcheckPriority,
    private readonly findings: SpellingResults,
  ) {}

  /** Synchronously marks the errors among words that have been checked before. Fast if the paragraph is unchanged. */
  markKnown(paragraph: ParagraphNode): Marking {
    const { verdicts, markings } = this.findings;
    const source = PlainText.of(paragraph);
    let marking = markings.get(source);
    if (!marking || marking.unknown.some((word) => verdicts.has(keyOf(word)))) {
      const words = checkableWordsOf(source);
      const misspelt = words.filter((word) => verdicts.get(keyOf(word)));
      const unknown = words.filter((word) => !verdicts.has(keyOf(word)));
      markings.set(source, (marking = { errors: applySpellingErrors(misspelt, source), unknown }));
    }
    return marking;
  }

  /** Checks paragraphs and stops the previous scan. Notifies the user of a failure, unless `isQuiet` is true. */
  async scan(paragraphs: readonly ParagraphNode[], { isQuiet = false } = {}): Promise<ScanResult> {
    const scan = ++this.#scans;
    // Called again after the check, because the text may have changed in the meantime.
    const markAll = () => paragraphs.filter(({ destroyed }) => !destroyed).map((one) => this.markKnown(one));
    const unknown = markAll().flatMap((marking) => marking.unknown);
    try {
      for (const lang of new Set(unknown.map((word) => word.lang))) await this.#ask(unknown, lang);
    } catch (error) {
      if (!isQuiet) notifyOfFailure(error);
      return { status: "failed", spellingErrors: [] };
    }
    if (scan !== this.#scans) return { status: "stopped", spellingErrors: [] };
    const errors = markAll().flatMap((marking) => marking.errors);
    return { status: "complete", spellingErrors: errors.filter(({ ignored }) => !ignored) };
  }

  stop(): void {
    this.#scans++;
  }

  /** Returns the most likely suggestions first. Takes some tenths of a second. */
  async suggest({ word, from }: SpellingErrorEntry): Promise<string[]> {
    const form = dictionaryFormOf(word);
    const lang = dictionaryFor(form, from.node);
    try {
      await this.speller.setLang(lang);
      const words = (await this.speller.suggest(form, { lang })) ?? [];
      const soundsAlike = (other: string) => Number(phoneticFormOf(other) === phoneticFormOf(form));
      return words.sort((a, b) => soundsAlike(b) - soundsAlike(a)).slice(0, MAX_SUGGESTIONS);
    } catch (error) {
      notifyOfFailure(error);
      return [];
    }
  }

  async #ask(words: readonly CheckableWord[], lang: SpellcheckLanguage): Promise<void> {
    const { speller, findings } = this;
    const forms = [...new Set(words.flatMap((word) => (word.lang === lang ? word.form : [])))];
    await speller.init(lang);
    await speller.setLang(lang);
    const { markings } = findings;
    const misspelt = new Set(await speller.spell(forms, { lang }));
    // The dictionary may have changed in the meantime.
    if (markings !== findings.markings) return this.#ask(words, lang);
    for (const form of forms) findings.verdicts.set(keyOf({ form, lang }), misspelt.has(form));
  }
}

function keyOf({ form, lang }: Pick<CheckableWord, "form" | "lang">): string {
  return `${lang} ${form}`;
}

/**
 * Most Russian spelling mistakes confuse vowels that sound alike when unstressed, which the dictionary's own order
 * ignores.
 */
function phoneticFormOf(word: string): string {
  return word.replace(/[ея]/g, "и").replaceAll("о", "а");
}

function notifyOfFailure(error: unknown): void {
  logger.error("Unable to check spelling", "service", { error });
  toastStore.create({ id: "spelling-unavailable", feedback: "warning", title: t("unavailable"), children: t("why") });
}
