import { Initable, logger, observable, service } from "@zorvy/signals";
import { formOf } from "./wordsOf.ts";

const STORAGE_KEY = "zrv-spelling-words";

/** The words that the user has added. All windows share them, and they outlast a restart. */
export class UserDictionary extends Initable {
  @observable.ref accessor words: readonly string[] = readWords();

  override init(): void {
    super.init();
    const follow = ({ key }: StorageEvent) => key === STORAGE_KEY && this.#take(readWords());
    globalThis.addEventListener?.("storage", follow);
    this.onDestroy(() => globalThis.removeEventListener?.("storage", follow));
  }

  add(word: string): void {
    this.#take([...readWords(), formOf(word)]);
    try {
      globalThis.localStorage?.setItem(STORAGE_KEY, JSON.stringify(this.words));
    } catch (error) {
      logger.warn("Unable to store the user's dictionary", "service", { error });
    }
  }

  #take(words: readonly string[]): void {
    this.words = [...new Set([...this.words, ...words])];
  }
}

export const userDictionary = service(UserDictionary);

function readWords(): string[] {
  try {
    const stored: unknown = JSON.parse(globalThis.localStorage?.getItem(STORAGE_KEY) ?? "[]");
    return Array.isArray(stored) ? stored.filter((word) => typeof word === "string") : [];
  } catch {
    return [];
  }
}
