import { _isComputingDerivation, untracked as runUntracked } from "mobx";

/** Whether a reaction, a computed value or a component is noting down right now what it reads. */
export const isTracking: () => boolean = _isComputingDerivation;

/** Runs `fn` without making the running reaction depend on what it reads. */
export function untracked<Result>(fn: () => Result): Result {
  return runUntracked(fn);
}

/** Wraps a function so that no call of it is tracked. */
untracked.func = <This, Args extends unknown[], Result>(fn: (this: This, ...args: Args) => Result) =>
  function (this: This, ...args: Args): Result {
    return runUntracked(() => fn.apply(this, args));
  };
