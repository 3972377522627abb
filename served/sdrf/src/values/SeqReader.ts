import { SdrfError } from "../SdrfError.ts";
import { RawReader } from "./RawReader.ts";

type Push = (value: any) => void;
type Count = number | (() => number);

/** Wraps what the next stage does with a value, and adds what is to be done at the end. */
type Stage = (next: Push, atEnd: (end: () => void) => void) => Push;

interface Chain {
  push?: Push;
  endings: (() => void)[];
  isEnded: boolean;
}

/**
 * Reads a sequence while it arrives: each value goes through the stages that its consumer has put together, and nothing
 * is kept that no stage asks for.
 *
 * Whoever is handed a reader describes what shall happen and calls `walk` or `skip` before returning, as the next value
 * may follow at once. Readers among the values are treated alike.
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

  /** Drops a value. A reader that nobody wanted is read to its end all the same. */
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

  /** Commits the chain, of which this must be the last stage. */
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
    // What an earlier stage still holds has to reach the later ones before these end.
    this.chain.endings = endings.reverse();
    this.chain.push = push;
  }

  /** Commits the chain; without stages, all that comes is dropped. */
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

  /** Passes on all elements of what a value is turned into; those of a reader as they arrive. */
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

  /** Passes on lists of `size` values, the last of which may be shorter. */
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

  /** Looks at each value on its way. */
  tap(look: (value: T, index: number) => void): SeqReader<T> {
    return this.map((value, index) => {
      look(value, index);
      return value;
    });
  }

  /** Takes the first values, one unless a count is given, out of the sequence. */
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

  /** Takes values two by two as a key and its value: all of them, or as many pairs as a count says. */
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

  /** Calls a function when the sequence has ended. */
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

/** A count that is given as a function is asked for once, when it is first needed. */
function countOf(stage: string, count: Count): () => number {
  if (typeof count === "number") checkCount(stage, count);
  let known: number | undefined;
  return () => (known ??= checkCount(stage, typeof count === "function" ? count() : count));
}

/** What arrives while it is read can't be kept for later: by then its values would be gone. */
function kept<T>(stage: string, value: T): T {
  if (!(value instanceof SeqReader || value instanceof RawReader)) return value;
  throw new SdrfError("SeqReader.{stage}: a reader can't be kept, it has to be read when it arrives.", { stage });
}
