import { startTimer } from "../timers/startTimer.ts";
import { withResolvers } from "../timers/withResolvers.ts";

export interface Silence {
  limitMs: number;
  /** Called when something was asked and no sign of life has come for so long. */
  onExceeded: () => void;
}

/** What was asked of a worker or another process and waits for its answer. Each question has a number. */
export class Questions<Answer> {
  readonly #waiting = new Map<number, (answer: Answer) => void>();
  readonly #silence: Silence | undefined;
  #lastId = 0;
  #stopTimer = () => {};

  constructor(silence?: Silence) {
    this.#silence = silence;
  }

  /** How many wait for an answer. */
  get count(): number {
    return this.#waiting.size;
  }

  /** Numbers a question, which the caller sends. */
  add(): { id: number; answer: Promise<Answer> } {
    const { promise, resolve } = withResolvers<Answer>();
    const id = ++this.#lastId;
    this.#waiting.set(id, resolve);
    this.noteLife();
    return { id, answer: promise };
  }

  /** An answer that comes when nobody waits for it any longer is dropped. */
  answer(id: number, answer: Answer): void {
    const resolve = this.#waiting.get(id);
    this.#waiting.delete(id);
    this.noteLife();
    resolve?.(answer);
  }

  answerAll(answer: Answer): void {
    for (const id of [...this.#waiting.keys()]) this.answer(id, answer);
  }

  /** The other side gets on with its work. */
  noteLife(): void {
    this.#stopTimer();
    if (this.#silence && this.count) this.#stopTimer = startTimer(this.#silence.onExceeded, this.#silence.limitMs);
  }
}
