/*
 * Keeps the user's own words in an observable list backed by local storage. Changes from other
 * windows arrive through the storage subscription and are merged in the same way as added words.
 */
import { Initable, logger, observable, service } from "@zorvy/signals";
import { localStorageAdapter } from "@zorvy/utils";
import { dictionaryFormOf } from "./checkableWordsOf.ts";

const STORAGE_KEY = "zrv-spelling-words";

/** The words that the user has added. Stored permanently, and shared by all windows. */
export class UserDictionary extends Initable {
  @observable.ref accessor words: readonly string[] = readWords();

  override init(): void {
    super.init();
    this.onDestroy(localStorageAdapter.subscribe((key) => key === STORAGE_KEY && this.#take(readWords())));
  }

  add(word: string): void {
    // Reads the storage again, so that writing the list back doesn't drop words another window has
    // just stored.
    this.#take([...readWords(), dictionaryFormOf(word)]);
    const isKept = localStorageAdapter.setItem(STORAGE_KEY, JSON.stringify(this.words));
    if (!isKept) logger.warn("Unable to store the user's dictionary", "service");
  }

  #take(words: readonly string[]): void {
    // Existing words stay in front, because the registry sends the speller only those after the
    // old length.
    this.words = [...new Set([...this.words, ...words])];
  }
}

export const userDictionary = service(UserDictionary);

function readWords(): string[] {
  try {
    const stored: unknown = JSON.parse(localStorageAdapter.getItem(STORAGE_KEY) ?? "[]");
    return Array.isArray(stored) ? stored.filter((word) => typeof word === "string") : [];
  } catch {
    return [];
  }
}
