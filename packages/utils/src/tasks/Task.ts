/**
 * Long work that pauses between its steps, so that whoever drives it can let other work through. Operations that return
 * one end in `Deferred`; while such a task is paused, nothing else may change what it works on.
 */
export type Task<T> = Generator<void, T, void>;

/** Runs a task without pauses and returns its result. */
export function runToEnd<T>(task: Task<T>): T {
  let step = task.next();
  while (!step.done) step = task.next();
  return step.value;
}

/** Makes the plain form of an operation from its `Deferred` form. */
export function toSync<This, A extends unknown[], T>(
  deferred: (this: This, ...args: A) => Task<T>,
): (this: This, ...args: A) => T {
  return function (...args) {
    return runToEnd(deferred.apply(this, args));
  };
}
