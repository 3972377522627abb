export enum SpellcheckLanguage {
  English = "en",
  British = "en-gb",
  Russian = "ru",
}

/** The addresses of each language's files. */
export type LanguageSources = Readonly<Record<SpellcheckLanguage, { readonly aff: string; readonly dic: string }>>;

export interface SpellOptions {
  /** One that has been set before. Every dictionary stays loaded, so a text may mix the languages. */
  readonly lang: SpellcheckLanguage;
}

/** What checks words, in the worker and as the page reaches it. */
export interface SpellcheckEngine {
  init(sources: LanguageSources): Promise<void>;
  setLang(lang: SpellcheckLanguage): Promise<void>;
  /** Returns the words that are misspelt. */
  spell(words: readonly string[], options: SpellOptions): Promise<string[]>;
  suggest(word: string, options: SpellOptions): Promise<string[]>;
  /** Holds for all languages, also for those that are set later. */
  addWord(word: string): Promise<void>;
}

export interface EngineRequest {
  readonly id: number;
  readonly operation: keyof SpellcheckEngine;
  readonly args: unknown[];
}

export interface EngineAnswer {
  readonly id: number;
  readonly result?: unknown;
  readonly error?: string;
}
