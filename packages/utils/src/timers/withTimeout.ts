import { startTimer } from "./startTimer.ts";
import { withResolvers } from "./withResolvers.ts";

/**
 * Settles like `promise`, or rejects with the result of `makeError` after a timeout. The work behind the promise
 * continues unless `makeError` stops it.
 */
export function withTimeout<T>(promise: PromiseLike<T>, milliseconds: number, makeError: () => unknown): Promise<T> {
  const late = withResolvers<never>();
  const cancel = startTimer(() => late.reject(makeError()), milliseconds);
  return Promise.race([promise, late.promise]).finally(cancel);
}
