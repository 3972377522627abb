/** A value that is set for the duration of a synchronous call. Code after an `await` doesn't see it. */
export interface ContextStore<Value> {
  /** Returns the value of the innermost `run`, or the default value outside of `run`. */
  get(): Value;
  /** Sets `value` while `fn` runs, and returns the result of `fn`. */
  run<Args extends unknown[], Result>(value: Value, fn: (...args: Args) => Result, ...args: Args): Result;
  /** Returns a function that calls its argument with `value` set. */
  binding(value: Value): <Args extends unknown[], Result>(fn: (...args: Args) => Result, ...args: Args) => Result;
}

/** Creates a store with the default value `initial`. */
export function createContextStore<Value extends {}>(initial: Value): ContextStore<Value> {
  let current = initial;
  const run: ContextStore<Value>["run"] = (value, fn, ...args) => {
    const previous = current;
    current = value;
    try {
      return fn(...args);
    } finally {
      current = previous;
    }
  };
  return {
    get: () => current,
    run,
    binding:
      (value) =>
      (fn, ...args) =>
        run(value, fn, ...args),
  };
}
