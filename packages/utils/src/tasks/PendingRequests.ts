import { startTimer } from "../timers/startTimer.ts";
import { withResolvers } from "../timers/withResolvers.ts";

export interface ResponseTimeout {
  limitMs: number;
  /** Called when a request is pending and the other side has given no sign of life for `limitMs`. */
  onExceeded: () => void;
}

/** The pending requests to a worker or another process, by number. */
export class PendingRequests<Answer> {
  readonly #waiting = new Map<number, (answer: Answer) => void>();
  readonly #silence: ResponseTimeout | undefined;
  #lastId = 0;
  #stopTimer = () => {};

  constructor(silence?: ResponseTimeout) {
    this.#silence = silence;
  }

  /** The number of pending requests. */
  get count(): number {
    return this.#waiting.size;
  }

  /** Registers a request and returns its id, which the caller must send with it. */
  add(): { id: number; answer: Promise<Answer> } {
    const { promise, resolve } = withResolvers<Answer>();
    const id = ++this.#lastId;
    this.#waiting.set(id, resolve);
    this.restartTimeout();
    return { id, answer: promise };
  }

  /** Resolves a request. Does nothing if it isn't pending any more. */
  resolve(id: number, answer: Answer): void {
    const resolve = this.#waiting.get(id);
    this.#waiting.delete(id);
    this.restartTimeout();
    resolve?.(answer);
  }

  resolveAll(answer: Answer): void {
    for (const id of [...this.#waiting.keys()]) this.resolve(id, answer);
  }

  /** Restarts the timeout, because the other side has shown that it is still working. */
  restartTimeout(): void {
    this.#stopTimer();
    if (this.#silence && this.count) this.#stopTimer = startTimer(this.#silence.onExceeded, this.#silence.limitMs);
  }
}
