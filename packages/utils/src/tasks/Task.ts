/**
 * A long operation that pauses between its steps, so that the caller can run other work in between. Functions that
 * return one have names that end in `Deferred`. While a task is paused, nothing else may change the data that it works
 * on.
 */
export type Task<T> = Generator<void, T, void>;

/** Runs a task without pauses and returns its result. */
export function runToEnd<T>(task: Task<T>): T {
  let step = task.next();
  while (!step.done) step = task.next();
  return step.value;
}

/** Creates the synchronous form of a `Deferred` function. */
export function toSync<This, A extends unknown[], T>(
  deferred: (this: This, ...args: A) => Task<T>,
): (this: This, ...args: A) => T {
  return function (...args) {
    return runToEnd(deferred.apply(this, args));
  };
}
