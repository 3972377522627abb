/** An iterator with the standard helpers, which some supported engines lack. Each can be iterated only once. */
export abstract class ValueIterator<T> implements IterableIterator<T> {
  abstract next(): IteratorResult<T, undefined>;

  /**
   * Returns the iterator itself, so a loop starts at the current position and not at the first
   * value.
   */
  [Symbol.iterator](): this {
    return this;
  }

  /**
   * Runs lazily: `convert` is called once for each value taken from the result. Both iterators
   * share one source, so advancing this one directly makes the result skip those values.
   */
  map<Result>(convert: (value: T) => Result): ValueIterator<Result> {
    return new WrappedIterator(converted(this, convert));
  }

  filter(test: (value: T) => boolean): ValueIterator<T> {
    return new WrappedIterator(chosen(this, test));
  }

  reduce<Result>(combine: (result: Result, value: T) => Result, initial: Result): Result {
    let result = initial;
    // Uses up this iterator. If no value is left, `combine` is not called and `initial` is
    // returned.
    for (const value of this) result = combine(result, value);
    return result;
  }

  toArray(): T[] {
    // Collects only the values not yet taken, and doesn't finish for an endless iterator.
    return [...this];
  }
}

/** Adds the helpers to any iterator. */
export class WrappedIterator<T> extends ValueIterator<T> {
  constructor(private readonly values: Iterator<T, undefined>) {
    super();
  }

  override next(): IteratorResult<T, undefined> {
    return this.values.next();
  }
}

function* converted<T, Result>(values: Iterable<T>, convert: (value: T) => Result): Generator<Result, undefined> {
  for (const value of values) yield convert(value);
}

function* chosen<T>(values: Iterable<T>, test: (value: T) => boolean): Generator<T, undefined> {
  for (const value of values) if (test(value)) yield value;
}
