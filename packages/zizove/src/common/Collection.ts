/** How a collection reaches the entries that its owner keeps. */
export interface CollectionSource<Key, Value> {
  get(key: Key): Value | undefined;
  has(key: Key): boolean;
  entries(): Iterable<readonly [Key, Value]>;
  /** Its presence makes the collection writable. */
  set?(key: Key, value: Value): void;
  remove?(key: Key): void;
  /** How snapshots write the collection; a record unless said otherwise. */
  mode?: "record" | "array";
  /** The class of the entries, unless they are texts. */
  classOf?(): Function;
}

/** A keyed view over entries that a model object keeps in its own way. Snapshots and updates go through it. */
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

  /** Writes an entry; an absent value removes it. */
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

/** Makes a keyed view over entries that its owner keeps. */
export function collection<Key, Value>(source: CollectionSource<Key, Value>): Collection<Key, Value> {
  return new Collection(source);
}
