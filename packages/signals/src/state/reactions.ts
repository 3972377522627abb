import {
  type IAutorunOptions,
  type IReactionOptions,
  type IReactionPublic,
  type IWhenOptions,
  autorun as libraryAutorun,
  reaction as libraryReaction,
  when as libraryWhen,
} from "mobx";
import { currentReactivity } from "../scopes/reactivity.ts";
import { collectUnsubscribe } from "../scopes/UnsubscriberScope.ts";

/** Ends the reaction. */
export type Disposer = () => void;

/** Ends a reaction with the current scope. In plain code nothing is observed, so it ends at once. */
function bindReactionToScope(dispose: Disposer): Disposer {
  if (currentReactivity().reactive) return collectUnsubscribe(dispose);
  dispose();
  return dispose;
}

/** Runs `view` now, and again whenever a value that it has read changes. */
export function autorun(view: (reaction: IReactionPublic) => unknown, options?: IAutorunOptions): Disposer {
  return bindReactionToScope(libraryAutorun(view, options));
}

/** Runs `view` now, and calls `outdate` once, when a value that `view` has read first changes. */
export function runUntilOutdated(view: () => void, outdate: () => void): Disposer {
  let hasRun = false;
  const scheduler = (run: () => void) => {
    if (hasRun) return outdate();
    hasRun = true;
    run();
  };
  return autorun(view, { scheduler });
}

/** Runs `effect` whenever the value of `expression` changes, and immediately with `fireImmediately`. */
export function reaction<Value, FireImmediately extends boolean = false>(
  expression: (reaction: IReactionPublic) => Value,
  effect: (value: Value, previous: FireImmediately extends true ? Value | undefined : Value) => void,
  options?: IReactionOptions<Value, FireImmediately>,
): Disposer {
  return bindReactionToScope(libraryReaction<Value, FireImmediately>(expression, effect as any, options));
}

export type WhenOptions = Pick<IWhenOptions, "name" | "timeout">;

/** Runs `effect` once, as soon as `condition` returns `true`. */
export function when(condition: () => boolean, effect: () => void, options?: WhenOptions): Disposer;
/**
 * Resolves as soon as `condition` returns `true`. Rejects if it is cancelled or times out. If the current scope ends
 * before, the promise stays pending.
 */
export function when(condition: () => boolean, options?: WhenOptions): Promise<void> & { cancel(): void };
export function when(condition: () => boolean, effect?: (() => void) | WhenOptions, options?: WhenOptions) {
  if (typeof effect === "function") return bindReactionToScope(libraryWhen(condition, effect, options));
  let cancel!: () => void;
  const promise = new Promise<void>((resolve, reject) => {
    const dispose = bindReactionToScope(libraryWhen(condition, resolve, { ...effect, onError: reject }));
    cancel = () => {
      dispose();
      reject(new Error("WHEN_CANCELLED"));
    };
  });
  return Object.assign(promise, { cancel });
}
