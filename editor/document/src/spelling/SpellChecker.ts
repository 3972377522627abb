import { toastStore } from "@zorvy/design-system/core";
import { logger } from "@zorvy/signals";
import type { ParagraphNode, SpellingError, SpellingErrorEntry } from "@zorvy/zizove";
import { PlainText } from "../places/PlainText.ts";
import { applySpellingErrors } from "./applySpellingErrors.ts";
import type { SpellcheckController } from "./engine/SpellcheckController.ts";
import type { SpellcheckLanguage } from "./engine/SpellcheckEngine.ts";
import { t } from "./messages.ts";
import { dictionaryFor, formOf, type Word, wordsOf } from "./wordsOf.ts";

/** While a checker exists, the background work of those with a lower priority rests. */
export enum SpellcheckPriority {
  MEDIUM = 0,
  HIGH = 1,
}

export interface ScanResult {
  readonly status: "complete" | "stopped" | "failed";
  /** In the order of the text, without the ignored ones. */
  readonly spellingErrors: readonly SpellingError[];
}

/** How a paragraph is marked, and the words in it that the speller hadn't been asked about then. */
interface Marking {
  readonly errors: readonly SpellingError[];
  readonly unknown: readonly Word[];
}

/** What the checkers of a page have found out. It holds until the dictionary changes. */
export class Findings {
  /** Whether a word is misspelt, by its `keyOf`. */
  readonly verdicts = new Map<string, boolean>();
  markings = new WeakMap<PlainText, Marking>();

  forget(): void {
    for (const [form, isMisspelt] of this.verdicts) if (isMisspelt) this.verdicts.delete(form);
    this.markings = new WeakMap();
  }
}

const MOST_SUGGESTIONS = 5;

/** Checks paragraphs, and marks their misspelt words. `spellcheckControllerRegistry` makes one. */
export class SpellChecker {
  #scans = 0;

  constructor(
    readonly speller: SpellcheckController,
    readonly controllerID: number,
    readonly priority: SpellcheckPriority,
    private readonly findings: Findings,
  ) {}

  /**
   * Marks at once the words that have been asked about before. It costs next to nothing for a paragraph that is
   * unchanged.
   */
  markKnown(paragraph: ParagraphNode): Marking {
    const { verdicts, markings } = this.findings;
    const source = PlainText.of(paragraph);
    let marking = markings.get(source);
    if (!marking || marking.unknown.some((word) => verdicts.has(keyOf(word)))) {
      const words = wordsOf(source);
      const misspelt = words.filter((word) => verdicts.get(keyOf(word)));
      const unknown = words.filter((word) => !verdicts.has(keyOf(word)));
      markings.set(source, (marking = { errors: applySpellingErrors(misspelt, source), unknown }));
    }
    return marking;
  }

  /** Takes the place of the scan that is running. The user is told if it fails, unless it `isQuiet`. */
  async scan(paragraphs: readonly ParagraphNode[], { isQuiet = false } = {}): Promise<ScanResult> {
    const scan = ++this.#scans;
    // The text may change while the speller works, so it is read anew afterwards.
    const markAll = () => paragraphs.filter(({ destroyed }) => !destroyed).map((one) => this.markKnown(one));
    const unknown = markAll().flatMap((marking) => marking.unknown);
    try {
      for (const lang of new Set(unknown.map((word) => word.lang))) await this.#ask(unknown, lang);
    } catch (error) {
      if (!isQuiet) tellOfFailure(error);
      return { status: "failed", spellingErrors: [] };
    }
    if (scan !== this.#scans) return { status: "stopped", spellingErrors: [] };
    const errors = markAll().flatMap((marking) => marking.errors);
    return { status: "complete", spellingErrors: errors.filter(({ ignored }) => !ignored) };
  }

  stop(): void {
    this.#scans++;
  }

  /** The likeliest first. This takes tenths of a second. */
  async suggest({ word, from }: SpellingErrorEntry): Promise<string[]> {
    const form = formOf(word);
    const lang = dictionaryFor(form, from.node);
    try {
      await this.speller.setLang(lang);
      const words = (await this.speller.suggest(form, { lang })) ?? [];
      const soundsAlike = (other: string) => Number(soundOf(other) === soundOf(form));
      return words.sort((a, b) => soundsAlike(b) - soundsAlike(a)).slice(0, MOST_SUGGESTIONS);
    } catch (error) {
      tellOfFailure(error);
      return [];
    }
  }

  async #ask(words: readonly Word[], lang: SpellcheckLanguage): Promise<void> {
    const { speller, findings } = this;
    const forms = [...new Set(words.flatMap((word) => (word.lang === lang ? word.form : [])))];
    await speller.init(lang);
    await speller.setLang(lang);
    const { markings } = findings;
    const misspelt = new Set(await speller.spell(forms, { lang }));
    // A word may have been added meanwhile.
    if (markings !== findings.markings) return this.#ask(words, lang);
    for (const form of forms) findings.verdicts.set(keyOf({ form, lang }), misspelt.has(form));
  }
}

function keyOf({ form, lang }: Pick<Word, "form" | "lang">): string {
  return `${lang} ${form}`;
}

/**
 * Most Russian mistakes are vowels that sound the same without stress, which the dictionary's own order doesn't know.
 */
function soundOf(word: string): string {
  return word.replace(/[ея]/g, "и").replaceAll("о", "а");
}

function tellOfFailure(error: unknown): void {
  logger.error("Unable to check spelling", "service", { error });
  toastStore.create({ id: "spelling-unavailable", feedback: "warning", title: t("unavailable"), children: t("why") });
}
