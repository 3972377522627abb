/**
 * Makes a function that runs the asynchronous work handed to it one at a time, in the order of the calls. It returns
 * what the work does; work that fails does not hold up what waits behind it.
 */
export function exclusiveRunner(): <T>(work: () => T | PromiseLike<T>) => Promise<T> {
  let last: Promise<unknown> = Promise.resolve();
  return (work) => {
    const result = last.then(work);
    // What the work has returned may be large, and is nobody's once its caller has let go of it.
    const forget = () => {};
    last = result.then(forget, forget);
    return result;
  };
}
