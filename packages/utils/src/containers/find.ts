/**
 * Returns the first element that passes the test, or `undefined` if `stop` returns `true` before that or for the same
 * element.
 */
export function find<T>(
  values: Iterable<T>,
  predicate: (value: T, index: number) => boolean,
  stop: (value: T, index: number) => boolean = () => false,
): T | undefined {
  let index = 0;
  for (const value of values) {
    if (stop(value, index)) return undefined;
    if (predicate(value, index++)) return value;
  }
  return undefined;
}
