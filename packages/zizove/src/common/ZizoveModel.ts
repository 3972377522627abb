import { createZone, type Reactivity, runInReactivity } from "@zorvy/signals";
import { VError } from "@zorvy/utils";

/**
 * The scope in which a document is built and used. It has its own services, and determines whether nodes are reactive.
 * The conversion worker creates one without reactivity for every file.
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

  /** Runs `fn` in this scope. Code after its first `await` is outside the scope. */
  run<Result>(fn: () => Result): Result {
    if (this.#closed) throw new VError("Zizove model is destroyed");
    return this.#zone.isolate(() => runInReactivity(this.#reactivity, fn));
  }

  /** Destroys the services of the scope. The nodes remain readable. */
  destroy(): void {
    if (this.#closed) return;
    this.#closed = true;
    runInReactivity(this.#reactivity, () => this.#zone.destroy());
  }
}
