import { type Hunspell, type HunspellFactory, loadModule } from "hunspell-asm";
import { officeWords, singleOfficeWords } from "./officeWords.ts";
import {
  type LanguageSources,
  type SpellcheckEngine,
  SpellcheckLanguage,
  type SpellOptions,
} from "./SpellcheckEngine.ts";

const SURNAME_IN_CASE = /^([А-ЯЁ].*(?:[оеё]в|[иы]н))(?:а|у|ым|е|ой|ою|ы|ых|ыми)$/;

const NEGATED_PARTICIPLE =
  /^не(.{3,}(?:нн|[аеи]м|т|[ауюя]щ|[вкрсг]ш)(?:[ыи]й|ая|[ое]е|[ыи]е|[ое]го|[ое]му|[ыи]м|[ое]м|[ое]й|ую|[ыи]х|[ыи]ми)(?:ся)?)$/i;

const NEGATED_ACTION = /^не(.{3,}[нт]и(?:[еяюий]|ем|ям|ями|ях))$/i;

/**
 * Whether a Russian word is a regular form of a known one: a surname in another case, such as "Ивановым", or a
 * participle or noun with the prefix "не", such as "непрочитанный" and "невыполнение".
 */
function isDerivedForm(word: string, isKnown: (word: string) => boolean): boolean {
  const source = (SURNAME_IN_CASE.exec(word) ?? NEGATED_PARTICIPLE.exec(word) ?? NEGATED_ACTION.exec(word))?.[1];
  return source !== undefined && isKnown(source);
}

/** The library's default of three seconds can be too short on a busy machine. */
const LOADING_LIMIT_MS = 60_000;

/** Checks words with Hunspell. Loading and suggesting block the thread for some tenths of a second. */
export class HunspellEngine implements SpellcheckEngine {
  #factory!: HunspellFactory;
  #sources!: LanguageSources;
  readonly #dictionaries = new Map<SpellcheckLanguage, Hunspell>();
  readonly #addedWords: string[] = [];

  async init(sources: LanguageSources): Promise<void> {
    this.#sources = sources;
    this.#factory = await loadModule({ timeout: LOADING_LIMIT_MS });
  }

  async setLang(lang: SpellcheckLanguage): Promise<void> {
    if (this.#dictionaries.has(lang)) return;
    const { aff, dic } = this.#sources[lang];
    const paths = await Promise.all([this.#mount(aff, `${lang}.aff`), this.#mount(dic, `${lang}.dic`)]);
    const dictionary = this.#factory.create(...paths);
    for (const path of paths) this.#factory.unmount(path);
    if (lang === SpellcheckLanguage.Russian) {
      for (const [model, words] of Object.entries(officeWords))
        for (const word of words.split(" ")) dictionary.addWordWithAffix(word, model);
      for (const word of singleOfficeWords.split(" ")) dictionary.addWord(word);
    }
    for (const word of this.#addedWords) dictionary.addWord(word);
    this.#dictionaries.set(lang, dictionary);
  }

  async spell(words: readonly string[], { lang }: SpellOptions): Promise<string[]> {
    const isKnown = (word: string) => this.#dictionaries.get(lang)!.spell(word);
    return words.filter((word) => !isKnown(word) && !isDerivedForm(word, isKnown));
  }

  async suggest(word: string, { lang }: SpellOptions): Promise<string[]> {
    return this.#dictionaries.get(lang)!.suggest(word);
  }

  async addWord(word: string): Promise<void> {
    this.#addedWords.push(word);
    for (const dictionary of this.#dictionaries.values()) dictionary.addWord(word);
  }

  async #mount(address: string, name: string): Promise<string> {
    const response = await fetch(address);
    const bytes = new Uint8Array(await response.arrayBuffer());
    // With an empty dictionary, all words would count as misspelt.
    if (!response.ok || !bytes.length) throw new Error(`Unable to read ${address}: status ${response.status}`);
    // The name is required, because the library can't generate one when it is bundled.
    return this.#factory.mountBuffer(bytes, name);
  }
}
