import { event, type ListenableEvent } from "@zorvy/signals";
import type { Task } from "@zorvy/utils";

/** Says which version a document is in, for values that hold as long as it stays in that. */
export interface Versioner {
  /** Nothing while the document may change. */
  getVersion(): string | undefined;
  isEnabled(): boolean;
  /** The document won't be in that version again. */
  readonly onVersionDiscard: ListenableEvent<string>;
}

/** Knows one version: that of a stretch of work which only reads. Such stretches may lie in each other. */
export class ReadingVersioner implements Versioner {
  readonly onVersionDiscard = event<string>();
  readonly _version = "0";
  _counter = 0;

  getVersion(): string | undefined {
    return this.isEnabled() ? this._version : undefined;
  }

  isEnabled(): boolean {
    return this._counter > 0;
  }

  /** Runs what changes nothing. */
  immutable<Result>(read: () => Result): Result {
    this._counter++;
    try {
      return read();
    } finally {
      this.#leave();
    }
  }

  /** The same in slices. Nothing else may change the document between them. */
  *immutableDeferred<Result>(task: Task<Result>): Task<Result> {
    this._counter++;
    try {
      return yield* task;
    } finally {
      this.#leave();
    }
  }

  #leave(): void {
    if (--this._counter === 0) this.onVersionDiscard.fire(this._version);
  }
}
