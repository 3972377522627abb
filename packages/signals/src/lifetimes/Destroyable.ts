import { runInReactivity } from "../scopes/reactivity.ts";
import { type Cleanup, handleUnsubscribe, UnsubscriberScope } from "../scopes/UnsubscriberScope.ts";
import { markReactivityFixed } from "../state/fixReactivity.ts";
import { reactivityOf } from "../state/LazyMember.ts";
import { MemberAtom } from "../state/MemberAtom.ts";
import { untracked } from "../state/tracking.ts";

export type LifecycleState = "created" | "alive" | "destroyed";

const lifecycleAtom = new MemberAtom("lifecycleState");

/**
 * An object with a lifetime: its subscriptions and other owned objects end with it.
 *
 * It can be registered as a clean-up itself: `owner.onDestroy(store)` destroys the store with its owner. `destroy`
 * isn't bound to its object, so pass the object instead of the method.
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

  /** The clean-ups that run when the object is destroyed. */
  get unsubscriber(): UnsubscriberScope {
    return (this.#unsubscriber ??= new UnsubscriberScope());
  }

  /** Runs `fn` so that its subscriptions end with this object, and new objects have the same reactivity as this one. */
  runInDestroyScope<Result>(fn: () => Result): Result {
    return runInReactivity(reactivityOf(this), () => this.unsubscriber.run(fn));
  }

  /**
   * Runs `entry` when this object is destroyed. If one of `others` is destroyed first, the entry is dropped. Returns a
   * function that drops it.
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

  /** Destroys the object and runs all its clean-ups. Further calls have no effect. */
  destroy(): void {
    if (this.#lifecycleState === "destroyed") return;
    this.setLifecycleState("destroyed");
    if (this.#unsubscriber) untracked(() => this.#unsubscriber!.unsubscribeAll());
  }

  [handleUnsubscribe](): void {
    this.destroy();
  }
}

markReactivityFixed(Destroyable);
