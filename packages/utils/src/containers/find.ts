/** The first element that passes the test, unless the walk was stopped at an element before or at it. */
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
