import { untracked } from "../state/tracking.ts";
import { Destroyable } from "./Destroyable.ts";

/**
 * A lifetime with a start: the base of services, stores and model nodes. Subclasses subscribe and start their reactions
 * in `init`, where everything they begin is ended by `destroy`.
 */
export class Initable extends Destroyable {
  get initialized(): boolean {
    return this.lifecycleState === "alive";
  }

  /** Whether `init` may bring a destroyed object back to life. */
  get allowReinitializing(): boolean {
    return false;
  }

  /**
   * Where a subclass starts its work; it calls the base `init` first. A function that it returns runs at `destroy`.
   * Call `runInit` or `ensureInit` from outside: they give the work its lifetime.
   */
  init(): void {
    if (this.destroyed && !this.allowReinitializing) this.#complain("Initable: Reinitializing after destroy");
    if (this.initialized) this.#complain("Initable: Init has been called several times");
    this.setLifecycleState("alive");
  }

  runInit(): void {
    untracked(() => {
      const cleanup: unknown = this.runInDestroyScope(() => this.init());
      if (typeof cleanup === "function") this.onDestroy(cleanup as () => void);
    });
  }

  /** Initialises the object unless that has happened. */
  ensureInit(): void {
    untracked(() => {
      if (this.initialized) return;
      if (this.destroyed) this.#complain("Initable: Are you sure you want to reinit destroyed initable instance");
      this.runInit();
      if (!this.initialized) {
        this.#complain("Initable: You are probably forget to call super.init() in your init override");
      }
    });
  }

  #complain(message: string): void {
    const { _typeName = "", _uid = "" } = this as { _typeName?: string; _uid?: string };
    console.error(message, _typeName, _uid);
  }
}
