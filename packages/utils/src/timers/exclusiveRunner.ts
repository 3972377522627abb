/**
 * Returns a function that runs asynchronous work one at a time, in the order of the calls, and returns its result. A
 * failure doesn't stop the work after it.
 */
export function exclusiveRunner(): <T>(work: () => T | PromiseLike<T>) => Promise<T> {
  let last: Promise<unknown> = Promise.resolve();
  return (work) => {
    const result = last.then(work);
    // The result may be large, so the chain must not keep it alive.
    const forget = () => {};
    last = result.then(forget, forget);
    return result;
  };
}
