/** A value that is current for the duration of a synchronous call. Work resumed later sees what is current then. */
export interface ContextStore<Value> {
  /** The value of the innermost `run`, or the store's default outside of every one. */
  get(): Value;
  /** Makes `value` current while `fn` runs, and returns what that returns. */
  run<Args extends unknown[], Result>(value: Value, fn: (...args: Args) => Result, ...args: Args): Result;
  /** A runner that calls whatever it is given with `value` as the current one. */
  binding(value: Value): <Args extends unknown[], Result>(fn: (...args: Args) => Result, ...args: Args) => Result;
}

/** Makes a store whose value is `initial` unless a call says otherwise. */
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
