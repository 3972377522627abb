import { event, observable, when } from "@zorvy/signals";
import { startTimer } from "@zorvy/utils";
import type { LanguageSources, SpellcheckLanguage, SpellOptions } from "./SpellcheckEngine.ts";
import { type EngineClient, startEngine } from "./startEngine.ts";

export enum SpellerStatus {
  NOT_LOADED = 0,
  LOADING_ENGINE = 1,
  NO_DICTIONARY = 2,
  READY = 3,
}

/** By then all that is seen of a document that has just been opened is checked. */
const READING_MS = 3000;
/** Who asks again is writing, and will have more words after the next pause. */
const WRITING_MS = 120_000;

/**
 * The speller: it loads the engine and each dictionary on first use, and gives their memory back when nobody has asked
 * anything for a while. When something fails, every call that waits fails with it, and the next one begins anew.
 */
export class SpellcheckController {
  @observable.ref accessor status = SpellerStatus.NOT_LOADED;
  currentLang: SpellcheckLanguage | undefined;

  #client: EngineClient | undefined;
  #loading: Promise<void> | undefined;
  #questionCount = 0;
  #patience = READING_MS;
  #stopWaiting = () => {};
  readonly #addedWords = new Set<string>();
  readonly #onFailure = event<unknown>();

  constructor(private readonly resolveSources: () => LanguageSources) {}

  get initialized(): boolean {
    return this.status > SpellerStatus.NO_DICTIONARY;
  }

  get readyToWork(): boolean {
    return this.status === SpellerStatus.READY;
  }

  ensureLoaded(): Promise<void> {
    return (this.#loading ??= this.#load());
  }

  async setLang(lang: SpellcheckLanguage): Promise<void> {
    await this.ensureLoaded();
    if (lang === this.currentLang) return;
    await this.#ask((client) => client.setLang(lang));
    this.currentLang = lang;
    this.status = SpellerStatus.READY;
  }

  async init(lang: SpellcheckLanguage): Promise<void> {
    if (this.initialized) return;
    await (this.status > SpellerStatus.NOT_LOADED ? this.waitForStatus(SpellerStatus.READY) : this.setLang(lang));
  }

  async waitForStatus(status: SpellerStatus): Promise<void> {
    const ends: (() => void)[] = [];
    try {
      await new Promise<void>((resolve, reject) => {
        ends.push(
          when(() => this.status === status, resolve),
          this.#onFailure(reject),
        );
      });
    } finally {
      for (const end of ends) end();
    }
  }

  /** Returns the words that are misspelt; none while there is no engine. */
  async spell(words: readonly string[], options: SpellOptions): Promise<string[]> {
    return this.#client ? this.#ask((client) => client.spell(words, options)) : [];
  }

  async suggest(word: string, options: SpellOptions): Promise<string[] | undefined> {
    return this.#client && this.#ask((client) => client.suggest(word, options));
  }

  /** An engine that loads later gets the word too. */
  addWord(word: string): void {
    this.#addedWords.add(word);
    // An engine that has failed says so when it is next asked about a word.
    this.#client?.addWord(word).catch(() => {});
  }

  async #load(): Promise<void> {
    this.#client = startEngine();
    this.status = SpellerStatus.LOADING_ENGINE;
    for (const word of this.#addedWords) this.addWord(word);
    await this.#ask((client) => client.init(this.resolveSources()));
    this.status = SpellerStatus.NO_DICTIONARY;
  }

  async #ask<Answer>(request: (client: EngineClient) => Promise<Answer>): Promise<Answer> {
    const client = this.#client!;
    this.#stopWaiting();
    this.#questionCount++;
    try {
      return await request(client);
    } catch (error) {
      if (client && client === this.#client) {
        this.#end();
        this.#onFailure.fire(error);
      }
      throw error;
    } finally {
      this.#questionCount--;
      if (!this.#questionCount && this.#client) this.#stopWaiting = startTimer(() => this.#rest(), this.#patience);
    }
  }

  #rest(): void {
    this.#end();
    this.#patience = WRITING_MS;
  }

  #end(): void {
    this.#client?.stop();
    this.#client = this.#loading = this.currentLang = undefined;
    this.status = SpellerStatus.NOT_LOADED;
  }
}
