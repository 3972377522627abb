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

/**
 * Idle time before the engine is stopped the first time. By then, the visible part of a new document has been checked.
 */
const FIRST_IDLE_MS = 3000;
/** Idle time after the engine was restarted, because the user is writing then. */
const LATER_IDLE_MS = 120_000;

/**
 * Loads the spelling engine and each dictionary on first use, and stops the engine when it is idle to free its memory.
 * After a failure, all pending calls are rejected, and the next call starts again.
 */
export class SpellcheckController {
  @observable.ref accessor status = SpellerStatus.NOT_LOADED;
  currentLang: SpellcheckLanguage | undefined;

  #client: EngineClient | undefined;
  #loading: Promise<void> | undefined;
  #questionCount = 0;
  #maxIdleMs = FIRST_IDLE_MS;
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

  /** Returns the misspelt words, or an empty array if the engine isn't loaded. */
  async spell(words: readonly string[], options: SpellOptions): Promise<string[]> {
    return this.#client ? this.#ask((client) => client.spell(words, options)) : [];
  }

  async suggest(word: string, options: SpellOptions): Promise<string[] | undefined> {
    return this.#client && this.#ask((client) => client.suggest(word, options));
  }

  /** The word is also added to engines that are started later. */
  addWord(word: string): void {
    this.#addedWords.add(word);
    // If the engine has failed, the next check reports that.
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
      if (!this.#questionCount && this.#client) this.#stopWaiting = startTimer(() => this.#rest(), this.#maxIdleMs);
    }
  }

  #rest(): void {
    this.#end();
    this.#maxIdleMs = LATER_IDLE_MS;
  }

  #end(): void {
    this.#client?.stop();
    this.#client = this.#loading = this.currentLang = undefined;
    this.status = SpellerStatus.NOT_LOADED;
  }
}
