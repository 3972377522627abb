export enum SpellcheckLanguage {
  English = "en",
  British = "en-gb",
  Russian = "ru",
}

/** The URLs of the dictionary files of each language. */
export type LanguageSources = Readonly<Record<SpellcheckLanguage, { readonly aff: string; readonly dic: string }>>;

export interface SpellOptions {
  /** A language that was passed to `setLang` before. All dictionaries stay loaded, so the languages can alternate. */
  readonly lang: SpellcheckLanguage;
}

/** Checks words. Implemented by the engine in the worker, and by the client that calls it. */
export interface SpellcheckEngine {
  init(sources: LanguageSources): Promise<void>;
  setLang(lang: SpellcheckLanguage): Promise<void>;
  /** Returns the misspelt words. */
  spell(words: readonly string[], options: SpellOptions): Promise<string[]>;
  suggest(word: string, options: SpellOptions): Promise<string[]>;
  /** Adds a word to all languages, including those that are loaded later. */
  addWord(word: string): Promise<void>;
}

export interface EngineRequest {
  readonly id: number;
  readonly operation: keyof SpellcheckEngine;
  readonly args: unknown[];
}

export interface EngineResponse {
  readonly id: number;
  readonly result?: unknown;
  readonly error?: string;
}
