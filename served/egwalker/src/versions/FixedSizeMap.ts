import { LinkedList, type ListItem, VError } from "@zorvy/utils";

/** A map with a maximum size. A new entry replaces the least recently used one. */
export class FixedSizeMap<Key, Value> {
  readonly #items = new Map<Key, ListItem<[Key, Value]>>();
  /** The most recently used entry comes first. */
  readonly #order = new LinkedList<[Key, Value]>();

  constructor(
    readonly maxSize: number,
    entries: Iterable<readonly [Key, Value]> = [],
  ) {
    if (!Number.isInteger(maxSize) || maxSize < 1) throw new VError("maxSize must be a positive integer");
    for (const [key, value] of entries) this.set(key, value);
  }

  get size(): number {
    return this.#items.size;
  }

  /** The most recently used entry. */
  get head(): readonly [Key, Value] | undefined {
    return this.#order.first();
  }

  /** The least recently used entry, which is replaced next. */
  get tail(): readonly [Key, Value] | undefined {
    return this.#order.last();
  }

  /** Doesn't count as a use. */
  has(key: Key): boolean {
    return this.#items.has(key);
  }

  get(key: Key): Value | undefined {
    const item = this.#items.get(key);
    return item && this.#order.unshiftNode(item).value[1];
  }

  set(key: Key, value: Value): this {
    const item = this.#items.get(key);
    if (item) {
      item.value[1] = value;
      this.#order.unshiftNode(item);
      return this;
    }
    if (this.size === this.maxSize) this.#items.delete(this.#order.pop()![0]);
    this.#items.set(key, this.#order.unshiftNode([key, value]));
    return this;
  }

  delete(key: Key): boolean {
    const item = this.#items.get(key);
    if (item) this.#order.deleteNode(item);
    return this.#items.delete(key);
  }

  clear(): void {
    this.#items.clear();
    this.#order.clear();
  }

  getOrInsert(key: Key, value: Value): Value {
    return this.getOrInsertComputed(key, () => value);
  }

  getOrInsertComputed(key: Key, compute: (key: Key) => Value): Value {
    if (!this.has(key)) this.set(key, compute(key));
    return this.get(key) as Value;
  }

  /** Iterates from the most recently used entry to the least recently used one, like the iterators below. */
  forEach(callback: (value: Value, key: Key, map: this) => void, thisArgument?: unknown): void {
    for (const [key, value] of this) callback.call(thisArgument, value, key, this);
  }

  *entries(): Generator<[Key, Value], undefined> {
    for (const [key, value] of this.#order) yield [key, value];
  }

  *keys(): Generator<Key, undefined> {
    for (const [key] of this) yield key;
  }

  *values(): Generator<Value, undefined> {
    for (const [, value] of this) yield value;
  }

  [Symbol.iterator](): Generator<[Key, Value], undefined> {
    return this.entries();
  }

  get [Symbol.toStringTag](): string {
    return "FixedSizeMap";
  }
}
