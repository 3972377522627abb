import { exclusiveRunner } from "@zorvy/utils";

/** Runs operations one after another. A failure doesn't block the next ones. */
export class SerialOperationQueue {
  /** Runs an operation after all earlier ones, and returns its result. */
  readonly run = exclusiveRunner();

  /** Resolves when all queued operations have ended. */
  flush(): Promise<void> {
    return this.run(() => {});
  }
}

/** Runs operations with the same key one after another, and those with different keys in parallel. */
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
