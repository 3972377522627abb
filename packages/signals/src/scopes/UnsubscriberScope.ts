/** The key of the method that ends an object, for objects that serve as clean-ups themselves. */
export const handleUnsubscribe: unique symbol = Symbol("handleUnsubscribe");

/**
 * What ends a subscription, a timer, a reaction: a function, or an object that can be ended (every `Destroyable` can).
 * Methods are refused here, since they would lose their object: hand on the object itself.
 */
export type Cleanup = ((this: void) => unknown) | { [handleUnsubscribe](): void };

/** Up to this many clean-ups a short list is smaller and quicker than a set. */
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

  /** Forgets a clean-up without running it. */
  delete(entry: Cleanup): void {
    if (this.#entries instanceof Set) this.#entries.delete(entry);
    else if (this.#entries?.includes(entry)) this.#entries.splice(this.#entries.indexOf(entry), 1);
  }

  /** Runs `fn` so that everything `collectUnsubscribe` is given meanwhile lands here. */
  run<Result>(fn: () => Result): Result {
    const previous = current;
    current = this;
    try {
      return fn();
    } finally {
      current = previous;
    }
  }

  /** Runs the clean-ups in the order they came, those added meanwhile too. One that fails doesn't stop the others. */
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

/** Leaves a clean-up to whoever owns the running code, and returns it: wrap a subscription call in place. */
export function collectUnsubscribe<Entry extends Cleanup>(entry: Entry): Entry {
  current?.add(entry);
  return entry;
}
