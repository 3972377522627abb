import { startTimer } from "./startTimer.ts";
import { withResolvers } from "./withResolvers.ts";

/**
 * Settles as the promise does, or rejects with the error of `makeError` when the time runs out first. The work behind
 * the promise goes on; `makeError` is the place to stop it.
 */
export function withTimeout<T>(promise: PromiseLike<T>, milliseconds: number, makeError: () => unknown): Promise<T> {
  const late = withResolvers<never>();
  const cancel = startTimer(() => late.reject(makeError()), milliseconds);
  return Promise.race([promise, late.promise]).finally(cancel);
}
