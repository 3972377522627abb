/** A queued function. If it was cancelled before it started, it only has to clean up. */
export type QueuedFunc = (isCancelled: boolean) => unknown;

interface Callbacks {
  /** Asks the running function to end early. */
  interruptor(): void;
  onError(id: number, error: unknown): void;
}

/** Runs functions one after another in the order of their requests. */
export class FuncQueue {
  readonly #waiting: { readonly func: QueuedFunc; readonly id: number }[] = [];
  readonly #cancelled = new Set<number>();
  #running: number | undefined;

  constructor(private readonly callbacks: Callbacks) {}

  queueFunc(func: QueuedFunc, id: number): void {
    this.#waiting.push({ func, id });
    void this.tryRunNext();
  }

  /** Ignores functions that are neither running nor queued. */
  cancelFunc(id: number): void {
    if (this.#running === id) this.callbacks.interruptor();
    else if (this.#waiting.some((entry) => entry.id === id)) this.#cancelled.add(id);
  }

  async tryRunNext(): Promise<void> {
    if (this.#running !== undefined) return;
    const next = this.#waiting.shift();
    if (!next) return;
    this.#running = next.id;
    try {
      await next.func(this.#cancelled.delete(next.id));
    } catch (error) {
      this.callbacks.onError(next.id, error);
    }
    this.#running = undefined;
    void this.tryRunNext();
  }
}
