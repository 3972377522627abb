/*
 * Keeps one existence counter for each word and shows the words that exist, sorted, so that the
 * order in which they were added doesn't matter.
 */
import { type Task, VError } from "@zorvy/utils";
import type { Control } from "../controls/Control.ts";
import { ExistenceCounter } from "../controls/ExistenceCounter.ts";
import type { Replica } from "../executor/CommandExecutor.ts";

/** The simplest document: each op adds a word. The word "bad" is refused. */
export class Words implements Replica<readonly [word: string], readonly [words: string]> {
  readonly #words = new Map<string, ExistenceCounter>();
  #committed = "";

  get text(): string {
    return [...this.#words]
      .flatMap(([word, { exists }]) => (exists ? word : []))
      .sort()
      .join(" ");
  }

  apply([word]: readonly [word: string]): Control[] {
    if (word === "bad") throw new VError("No such word", { additional: { word } });
    const counter = this.#words.get(word) ?? new ExistenceCounter();
    this.#words.set(word, counter);
    return [counter.increment()];
  }

  /**
   * Reports the whole text rather than a difference, and repeats it until `commitDeferred` has
   * been resumed past its `yield`.
   */
  changes(): [words: string][] {
    return this.text === this.#committed ? [] : [[this.text]];
  }

  *commitDeferred(): Task<void> {
    yield;
    this.#committed = this.text;
  }
}
