import { event, type ListenableEvent } from "@zorvy/signals";
import type { Task } from "@zorvy/utils";

/** Provides the current version of a document, for values that are valid as long as it doesn't change. */
export interface Versioner {
  /** `undefined` while the document may change. */
  getVersion(): string | undefined;
  isEnabled(): boolean;
  /** Fired when the document won't return to a version. */
  readonly onVersionDiscard: ListenableEvent<string>;
}

/** Provides a single version while functions run that only read the document. These may be nested. */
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

  /** Runs a function that doesn't change the document. */
  immutable<Result>(read: () => Result): Result {
    this._counter++;
    try {
      return read();
    } finally {
      this.#leave();
    }
  }

  /** Like `immutable`, for a task that runs in slices. The document must not be changed between them. */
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
