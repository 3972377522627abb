import { createZone, type Reactivity, runInReactivity } from "@zorvy/signals";
import { VError } from "@zorvy/utils";

/**
 * The scope in which a document is built and used: its nodes are reactive or plain, and its services are its own. The
 * conversion worker makes a plain one for every file.
 */
export class ZizoveModel {
  readonly #zone = createZone();
  readonly #reactivity: Reactivity;
  #closed = false;

  constructor({ reactive = true }: { reactive?: boolean } = {}) {
    this.#reactivity = { reactive };
  }

  get reactive(): boolean {
    return this.#reactivity.reactive;
  }

  /** Runs `fn` in this scope. Only what it does before its first `await` belongs to it. */
  run<Result>(fn: () => Result): Result {
    if (this.#closed) throw new VError("Zizove model is destroyed");
    return this.#zone.isolate(() => runInReactivity(this.#reactivity, fn));
  }

  /** Ends the scope's services. The nodes stay readable. */
  destroy(): void {
    if (this.#closed) return;
    this.#closed = true;
    runInReactivity(this.#reactivity, () => this.#zone.destroy());
  }
}
