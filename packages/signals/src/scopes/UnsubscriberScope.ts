/** The key of the method that destroys an object, for objects that are clean-ups themselves. */
export const handleUnsubscribe: unique symbol = Symbol("handleUnsubscribe");

/**
 * Ends a subscription, timer or reaction: a function, or an object such as a `Destroyable`. The type rejects methods,
 * because they would lose their object: pass the object itself.
 */
export type Cleanup = ((this: void) => unknown) | { [handleUnsubscribe](): void };

/** Up to this length, an array is smaller and faster than a set. */
const LIST_LIMIT = 8;

let current: UnsubscriberScope | undefined;

/** Collects clean-ups and runs them all when the owner ends. */
export class UnsubscriberScope {
  #entries: Cleanup[] | Set<Cleanup> | undefined;

  add(entry: Cleanup): void {
    if (!this.#entries) this.#entries = [entry];
    else if (this.#entries instanceof Set) this.#entries.add(entry);
    else if (this.#entries.includes(entry)) return;
    else if (this.#entries.length < LIST_LIMIT) this.#entries.push(entry);
    else this.#entries = new Set(this.#entries).add(entry);
  }

  /** Removes a clean-up without running it. */
  delete(entry: Cleanup): void {
    if (this.#entries instanceof Set) this.#entries.delete(entry);
    else if (this.#entries?.includes(entry)) this.#entries.splice(this.#entries.indexOf(entry), 1);
  }

  /** Runs `fn` and collects all clean-ups that are passed to `collectUnsubscribe` during the call. */
  run<Result>(fn: () => Result): Result {
    const previous = current;
    current = this;
    try {
      return fn();
    } finally {
      current = previous;
    }
  }

  /**
   * Runs the clean-ups in insertion order, including those added during the call. If one throws, the others still run.
   */
  unsubscribeAll(): void {
    if (!this.#entries) return;
    const entries = new Set(this.#entries);
    this.#entries = entries;
    for (const entry of entries) {
      try {
        if (typeof entry === "function") entry();
        else entry[handleUnsubscribe]();
      } catch (error) {
        console.error("Error during unsubscribing", "unsubscriber", { error });
      }
    }
    this.#entries = undefined;
  }
}

/**
 * Adds a clean-up to the current scope, if any, and returns it, so that a subscription call can be wrapped in place.
 */
export function collectUnsubscribe<Entry extends Cleanup>(entry: Entry): Entry {
  current?.add(entry);
  return entry;
}
