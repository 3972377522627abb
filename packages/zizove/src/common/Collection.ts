/** How a collection accesses the entries that its owner stores. */
export interface CollectionSource<Key, Value> {
  get(key: Key): Value | undefined;
  has(key: Key): boolean;
  entries(): Iterable<readonly [Key, Value]>;
  /** If present, the collection is writable. */
  set?(key: Key, value: Value): void;
  remove?(key: Key): void;
  /** How snapshots write the collection. "record" by default. */
  mode?: "record" | "array";
  /** The class of the entries, unless they are strings. */
  classOf?(): Function;
}

/** A keyed view of entries that a model object stores in its own way. Snapshots and updates use this view. */
export class Collection<Key = string, Value = any> implements Iterable<Value> {
  readonly #source: CollectionSource<Key, Value>;

  constructor(source: CollectionSource<Key, Value>) {
    this.#source = source;
  }

  get mode(): "record" | "array" {
    return this.#source.mode ?? "record";
  }

  get classOf(): (() => Function) | undefined {
    return this.#source.classOf;
  }

  get writable(): boolean {
    return this.#source.set !== undefined;
  }

  get isEmpty(): boolean {
    for (const _ of this.entries()) return false;
    return true;
  }

  get(key: Key): Value | undefined {
    return this.#source.get(key);
  }

  has(key: Key): boolean {
    return this.#source.has(key);
  }

  /** Sets an entry, or removes it if `value` is `undefined`. */
  set(key: Key, value: Value | undefined): void {
    if (!this.#source.set) throw new TypeError("Unexpected assign for proxy collection");
    if (value === undefined && this.#source.remove) this.#source.remove(key);
    else this.#source.set(key, value as Value);
  }

  entries(): Iterable<readonly [Key, Value]> {
    return this.#source.entries();
  }

  *keys(): Generator<Key> {
    for (const [key] of this.entries()) yield key;
  }

  *[Symbol.iterator](): Generator<Value> {
    for (const [, value] of this.entries()) yield value;
  }

  clear(): void {
    for (const key of [...this.keys()]) this.set(key, undefined);
  }
}

/** Creates a keyed view of entries that their owner stores. */
export function collection<Key, Value>(source: CollectionSource<Key, Value>): Collection<Key, Value> {
  return new Collection(source);
}
