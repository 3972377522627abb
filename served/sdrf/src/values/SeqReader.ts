import { SdrfError } from "../SdrfError.ts";
import { RawReader } from "./RawReader.ts";

type Push = (value: any) => void;
type Count = number | (() => number);

/** Creates the function that handles a value in this stage. `atEnd` adds a callback for the end of the sequence. */
type Stage = (next: Push, atEnd: (end: () => void) => void) => Push;

interface Chain {
  push?: Push;
  endings: (() => void)[];
  isEnded: boolean;
}

/**
 * Reads a sequence as it arrives. Each value passes through a chain of stages, and is only kept in memory if a stage
 * stores it.
 *
 * The code that receives a reader must build the chain and call `walk` or `skip` synchronously, because the next value
 * may follow immediately. The same applies to readers among the values.
 */
export class SeqReader<T = unknown> {
  #hasNext = false;

  private constructor(
    private readonly chain: Chain,
    private readonly up?: SeqReader<any>,
    private readonly stage?: Stage,
  ) {}

  static create<T = unknown>(): SeqReader<T> {
    return new SeqReader<T>({ endings: [], isEnded: false });
  }

  /** Drops a value. A nested reader is still read to its end. */
  static discard(value: unknown): void {
    if ((value instanceof SeqReader || value instanceof RawReader) && !value.isCommitted) value.skip();
  }

  get isCommitted(): boolean {
    return this.chain.push !== undefined;
  }

  pushValue(value: T): void {
    if (this.chain.isEnded) throw new SdrfError("SeqReader: value pushed after the sequence has ended.");
    if (!this.chain.push) {
      throw new SdrfError(
        "SeqReader: chain was not committed before the first value. Call walk()/skip() synchronously.",
      );
    }
    this.chain.push(value);
  }

  finish(): void {
    if (this.chain.isEnded) throw new SdrfError("SeqReader: sequence ended twice.");
    this.chain.isEnded = true;
    if (!this.isCommitted) {
      throw new SdrfError("SeqReader: sequence ended but the chain was never committed. Call walk() or skip().");
    }
    for (const end of this.chain.endings) end();
  }

  /** Starts the chain. Must be called on its last stage. */
  walk(): void {
    if (this.isCommitted) throw new SdrfError("SeqReader: chain is already committed (walk()/skip() called twice).");
    if (this.chain.isEnded) throw new SdrfError("SeqReader: chain committed after the sequence has ended.");
    if (this.#hasNext) {
      throw new SdrfError(
        "SeqReader: walk()/skip() must be called on the LAST stage of the chain — stages built below the commit point would never receive values.",
      );
    }
    const endings: (() => void)[] = [];
    let push: Push = SeqReader.discard;
    for (let reader: SeqReader<any> | undefined = this; reader; reader = reader.up) {
      push = reader.stage?.(push, (end) => endings.push(end)) ?? push;
    }
    // Ends earlier stages first, so that the values that they have buffered reach the later ones.
    this.chain.endings = endings.reverse();
    this.chain.push = push;
  }

  /** Starts the chain without using the remaining values. */
  skip(): void {
    this.walk();
  }

  map<U>(change: (value: T, index: number) => U): SeqReader<U> {
    return this.#append((next) => {
      let index = 0;
      return (value) => next(change(value, index++));
    });
  }

  filter(isWanted: (value: T, index: number) => boolean): SeqReader<T> {
    return this.#append((next) => {
      let index = 0;
      return (value) => (isWanted(value, index++) ? next(value) : SeqReader.discard(value));
    });
  }

  /**
   * Passes on all elements of the iterable or reader that `change` returns. Those of a reader are passed on as they
   * arrive.
   */
  flatMap<U>(change: (value: T, index: number) => Iterable<U> | SeqReader<U>): SeqReader<U> {
    return this.#append((next) => {
      let index = 0;
      return (value) => {
        const elements = change(value, index++);
        if (typeof elements === "string") {
          throw new TypeError(
            "SeqReader.flatMap: mapper returned a string; wrap it in an array to emit it as one value.",
          );
        }
        if (elements instanceof SeqReader) elements.forEach(next).walk();
        else for (const element of elements) next(element);
      };
    });
  }

  take(count: number): SeqReader<T> {
    checkCount("take", count);
    return this.filter((_, index) => index < count);
  }

  drop(count: number): SeqReader<T> {
    checkCount("drop", count);
    return this.filter((_, index) => index >= count);
  }

  /** Passes on arrays of `size` values. The last one may be shorter. */
  chunks(size: number): SeqReader<T[]> {
    checkCount("chunks", size, 1);
    return this.#append((next, atEnd) => {
      let chunk: T[] = [];
      const flush = () => {
        const full = chunk;
        chunk = [];
        next(full);
      };
      atEnd(() => {
        if (chunk.length) flush();
      });
      return (value) => {
        if (chunk.push(kept("chunks", value)) === size) flush();
      };
    });
  }

  /** Calls a function for each value, and passes on the value. */
  tap(look: (value: T, index: number) => void): SeqReader<T> {
    return this.map((value, index) => {
      look(value, index);
      return value;
    });
  }

  /** Passes the first `count` values to a function instead of the next stage. The default is 1. */
  read(use: (value: T, index: number) => void): SeqReader<T>;
  read(count: Count, use: (value: T, index: number) => void): SeqReader<T>;
  read(...given: [(value: T, index: number) => void] | [Count, (value: T, index: number) => void]): SeqReader<T> {
    const [count, use] = given.length === 1 ? [1, given[0]] : given;
    const expected = countOf("read", count);
    return this.#append((next, atEnd) => {
      let index = 0;
      atEnd(() => {
        if (index >= expected()) return;
        throw new SdrfError("SeqReader.read: expected {expected} value(s), got {index}.", {
          expected: expected(),
          index,
        });
      });
      return (value) => (index < expected() ? use(value, index++) : next(value));
    });
  }

  forEach(use: (value: T, index: number) => void): SeqReader<never> {
    return this.#append(() => {
      let index = 0;
      return (value) => use(value, index++);
    });
  }

  /**
   * Passes pairs of a key and a value to a function instead of the next stage: all of them, or the first `count`
   * pairs.
   */
  pairs<K = T, V = T>(use: (key: K, value: V, index: number) => void): SeqReader<T>;
  pairs<K = T, V = T>(count: Count, use: (key: K, value: V, index: number) => void): SeqReader<T>;
  pairs(
    ...given: [(key: any, value: any, index: number) => void] | [Count, (key: any, value: any, index: number) => void]
  ): SeqReader<T> {
    const [count, use] = given.length === 1 ? [undefined, given[0]] : given;
    const expected = count === undefined ? () => Number.POSITIVE_INFINITY : countOf("pairs", count);
    return this.#append((next, atEnd) => {
      let index = 0;
      let key: { value: unknown } | undefined;
      atEnd(() => {
        if (key) throw new SdrfError("SeqReader.pairs: sequence ended on an odd element — the pair is incomplete.");
        if (count === undefined || index >= expected()) return;
        throw new SdrfError("SeqReader.pairs: expected {expected} pair(s), got {index}.", {
          expected: expected(),
          index,
        });
      });
      return (value) => {
        if (key) {
          const { value: first } = key;
          key = undefined;
          use(first, value, index++);
        } else if (index < expected()) key = { value: kept("pairs", value) };
        else next(value);
      };
    });
  }

  toArray(use: (values: T[]) => void): SeqReader<never> {
    return this.#append((_, atEnd) => {
      const values: T[] = [];
      atEnd(() => use(values));
      return (value) => values.push(kept("toArray", value));
    });
  }

  reduce<A>(fold: (total: A, value: T, index: number) => A, initial: A, use: (total: A) => void): SeqReader<never> {
    return this.#append((_, atEnd) => {
      let [total, index] = [initial, 0];
      atEnd(() => use(total));
      return (value) => {
        total = fold(total, kept("reduce", value), index++);
      };
    });
  }

  /** Calls a function at the end of the sequence. */
  end(use: () => void): SeqReader<T> {
    return this.#append((next, atEnd) => {
      atEnd(use);
      return next;
    });
  }

  #append<U>(stage: Stage): SeqReader<U> {
    if (this.isCommitted) throw new SdrfError("SeqReader: chain is already committed, cannot append stages.");
    if (this.#hasNext) {
      throw new SdrfError(
        "SeqReader: chain is already branched — a reader feeds exactly one chain. Use tap() for a side effect instead of a second branch.",
      );
    }
    this.#hasNext = true;
    return new SeqReader<U>(this.chain, this, stage);
  }
}

function checkCount(stage: string, count: number, minimum = 0): number {
  if (Number.isInteger(count) && count >= minimum) return count;
  throw new SdrfError("SeqReader.{stage}: count must be an integer >= {minimum}, got {count}.", {
    stage,
    minimum,
    count,
  });
}

/** Returns a function that returns the valid count. If `count` is a function, it is called once on first use. */
function countOf(stage: string, count: Count): () => number {
  if (typeof count === "number") checkCount(stage, count);
  let known: number | undefined;
  return () => (known ??= checkCount(stage, typeof count === "function" ? count() : count));
}

/** Throws for a nested reader, which must be read as it arrives: its values would be lost later. */
function kept<T>(stage: string, value: T): T {
  if (!(value instanceof SeqReader || value instanceof RawReader)) return value;
  throw new SdrfError("SeqReader.{stage}: a reader can't be kept, it has to be read when it arrives.", { stage });
}
