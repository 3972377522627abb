import { Destroyable, observable, service } from "@zorvy/signals";
import { startTimer } from "@zorvy/utils";

/** Most documents are ready sooner, and the notice would only flash up. */
const DELAY_MS = 3000;

/** Says that the server is still preparing the document, to a user who waits for it. */
export class SlowOpeningNotice extends Destroyable {
  @observable.ref accessor isVisible = false;
  #opening: symbol | undefined;
  #stopTimer: (() => void) | undefined;

  constructor() {
    super();
    this.onDestroy(() => this.complete(this.#opening));
  }

  /** Stands for the attempt to open the document that is under way, if there is one. */
  get opening(): symbol | undefined {
    return this.#opening;
  }

  /** A new attempt begins. What is heard of the one before no longer counts. */
  enable(): void {
    this.complete(this.#opening);
    this.#opening = Symbol("document-opening");
  }

  /** To be called whenever the server says that the document isn't ready. */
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
