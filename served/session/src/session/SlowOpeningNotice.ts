import { Destroyable, observable, service } from "@zorvy/signals";
import { startTimer } from "@zorvy/utils";

/** Most documents are ready sooner, and the notice would only flash. */
const DELAY_MS = 3000;

/** Tells a user who waits for the document that the server is still preparing it. */
export class SlowOpeningNotice extends Destroyable {
  @observable.ref accessor isVisible = false;
  #opening: symbol | undefined;
  #stopTimer: (() => void) | undefined;

  constructor() {
    super();
    this.onDestroy(() => this.complete(this.#opening));
  }

  /** Identifies the current attempt to open the document. `undefined` if there is none. */
  get opening(): symbol | undefined {
    return this.#opening;
  }

  /** Starts a new attempt. Reports about earlier attempts are ignored from now on. */
  enable(): void {
    this.complete(this.#opening);
    this.#opening = Symbol("document-opening");
  }

  /** Call this whenever the server responds that the document isn't ready. */
  reportPending(opening: symbol | undefined): void {
    if (!opening || opening !== this.#opening || this.#stopTimer) return;
    this.#stopTimer = startTimer(() => (this.isVisible = true), DELAY_MS);
  }

  complete(opening: symbol | undefined): void {
    if (opening !== this.#opening) return;
    this.#stopTimer?.();
    this.#opening = this.#stopTimer = undefined;
    this.isVisible = false;
  }
}

export const slowOpeningNotice = service(SlowOpeningNotice);
