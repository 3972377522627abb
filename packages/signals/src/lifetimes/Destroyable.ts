import { runInReactivity } from "../scopes/reactivity.ts";
import { type Cleanup, handleUnsubscribe, UnsubscriberScope } from "../scopes/UnsubscriberScope.ts";
import { reactivityOf } from "../state/LazyMember.ts";
import { MemberAtom } from "../state/MemberAtom.ts";
import { markSettled } from "../state/settledReactivity.ts";
import { untracked } from "../state/tracking.ts";

export type LifecycleState = "created" | "alive" | "destroyed";

const lifecycleAtom = new MemberAtom("lifecycleState");

/**
 * An object with a lifetime: what it subscribes to or starts ends with it.
 *
 * It is a clean-up itself, so `owner.onDestroy(store)` ends the store with its owner. `destroy` is an ordinary method
 * and not bound to its object: hand on the object instead.
 */
export class Destroyable {
  #lifecycleState: LifecycleState = "created";
  #unsubscriber: UnsubscriberScope | undefined;

  constructor() {
    reactivityOf(this);
  }

  get lifecycleState(): LifecycleState {
    lifecycleAtom.reportObserved(this);
    return this.#lifecycleState;
  }

  protected setLifecycleState(state: LifecycleState): void {
    if (state === this.#lifecycleState) return;
    this.#lifecycleState = state;
    lifecycleAtom.reportChanged(this);
  }

  get destroyed(): boolean {
    return this.lifecycleState === "destroyed";
  }

  get active(): boolean {
    return !this.destroyed;
  }

  /** What runs when the object is destroyed. */
  get unsubscriber(): UnsubscriberScope {
    return (this.#unsubscriber ??= new UnsubscriberScope());
  }

  /** Runs `fn` so that its subscriptions end with this object, and what it creates is reactive or plain as this is. */
  runInDestroyScope<Result>(fn: () => Result): Result {
    return runInReactivity(reactivityOf(this), () => this.unsubscriber.run(fn));
  }

  /**
   * Runs `entry` when this object is destroyed, unless one of the `others` is destroyed before: then the entry is
   * dropped. Returns a function that drops it by hand.
   */
  onDestroy(entry: Cleanup, others: readonly Destroyable[] = []): () => void {
    this.unsubscriber.add(entry);
    if (!others.length) return () => this.unsubscriber.delete(entry);
    const hooks = new UnsubscriberScope();
    const drop = () => {
      hooks.unsubscribeAll();
      this.unsubscriber.delete(entry);
    };
    for (const other of others) hooks.add(other.onDestroy(drop));
    return drop;
  }

  /** Ends the object and all that was registered with it. Further calls do nothing. */
  destroy(): void {
    if (this.#lifecycleState === "destroyed") return;
    this.setLifecycleState("destroyed");
    if (this.#unsubscriber) untracked(() => this.#unsubscriber!.unsubscribeAll());
  }

  [handleUnsubscribe](): void {
    this.destroy();
  }
}

markSettled(Destroyable);
