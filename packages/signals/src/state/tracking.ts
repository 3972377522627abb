import { _isComputingDerivation, untracked as runUntracked } from "mobx";

/** Whether a reaction, computed value or component is recording its dependencies now. */
export const isTracking: () => boolean = _isComputingDerivation;

/** Runs `fn` without adding its reads to the dependencies of the running reaction. */
export function untracked<Result>(fn: () => Result): Result {
  return runUntracked(fn);
}

/** Wraps a function so that its calls are never tracked. */
untracked.func = <This, Args extends unknown[], Result>(fn: (this: This, ...args: Args) => Result) =>
  function (this: This, ...args: Args): Result {
    return runUntracked(() => fn.apply(this, args));
  };
