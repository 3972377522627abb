const joined = new WeakMap<AbortSignal, readonly AbortSignal[]>();

/**
 * Returns a signal that aborts with the first of others, like `AbortSignal.any`. It also keeps them alive: in Node.js
 * 20, `AbortSignal.any` refers to them so weakly that a signal made by `AbortSignal.timeout` is garbage-collected and
 * never aborts.
 */
export function combineAbortSignals(...signals: (AbortSignal | undefined)[]): AbortSignal {
  const sources = signals.filter((signal) => !!signal);
  const signal = AbortSignal.any(sources);
  joined.set(signal, sources);
  return signal;
}
