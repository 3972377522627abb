import { exclusiveRunner } from "@zorvy/utils";

/** Runs operations strictly one after another. One that fails doesn't hold up those behind it. */
export class SerialOperationQueue {
  /** Runs the operation when all earlier ones have ended, and settles as it does. */
  readonly run = exclusiveRunner();

  /** Settles when everything queued so far has ended. */
  flush(): Promise<void> {
    return this.run(() => {});
  }
}

/** Runs operations on the same thing one after another, and those on different things beside each other. */
export class KeyedOperationQueue {
  readonly #queues = new Map<string, { queue: SerialOperationQueue; waiting: number }>();

  async run<T>(key: string, operation: () => T | PromiseLike<T>): Promise<T> {
    const entry = this.#queues.get(key) ?? { queue: new SerialOperationQueue(), waiting: 0 };
    this.#queues.set(key, entry);
    entry.waiting++;
    try {
      return await entry.queue.run(operation);
    } finally {
      if (!--entry.waiting) this.#queues.delete(key);
    }
  }
}
