import { untracked } from "../state/tracking.ts";
import { Destroyable } from "./Destroyable.ts";

/**
 * An object with a lifetime and a start: the base of services, stores and model nodes. Subclasses override `init` to
 * subscribe and to start reactions, which end with `destroy`.
 */
export class Initable extends Destroyable {
  get initialized(): boolean {
    return this.lifecycleState === "alive";
  }

  /** Whether `init` may be called again after `destroy`. */
  get allowReinitializing(): boolean {
    return false;
  }

  /**
   * Starts the object. Overrides must call `super.init()` first, and may return a function that runs at `destroy`.
   * Callers use `runInit` or `ensureInit` instead, which bind the subscriptions to the object's lifetime.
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

  /** Initialises the object unless it is initialised already. */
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
