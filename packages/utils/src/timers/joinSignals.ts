const joined = new WeakMap<AbortSignal, readonly AbortSignal[]>();

/**
 * Returns a signal that aborts with the first of others, like `AbortSignal.any`. That alone refers to them so weakly
 * that Node.js 20 collects a limit made by `AbortSignal.timeout` as garbage, and it never ends anything.
 */
export function joinSignals(...signals: (AbortSignal | undefined)[]): AbortSignal {
  const sources = signals.filter((signal) => !!signal);
  const signal = AbortSignal.any(sources);
  joined.set(signal, sources);
  return signal;
}
