/** How a class gives access to entries that it keeps itself. */
export interface CollectionAdapter<Value> {
  get(key: string): Value | undefined;
  has(key: string): boolean;
  /** Asked anew at each iteration, so that the collection always shows what is there now. */
  entries(): Iterable<[key: string | number, value: Value]>;
  /** Without it the collection is read-only. */
  set?(key: string, value: Value | undefined): void;
  /** Takes the place of `set` when an entry is cleared. */
  remove?(key: string): void;
  mode?: CollectionMode;
}

/** What a collection is written as: a record of its entries, or the list of their values. */
export type CollectionMode = "record" | "array";

export type Collection<Value> = { [key: string]: Value | undefined } & Iterable<Value>;

// Registered by name: collections of another copy of this module are collections too.
const entriesKey = Symbol.for("CollectionEntriesSymbol");
const writableKey = Symbol.for("CollectionWritableSymbol");
const modeKey = Symbol.for("CollectionModeSymbol");

/** Thrown by a write to a collection that can only be read. */
export class CollectionAssignError extends TypeError {
  override readonly name = "CollectionAssignError";

  constructor() {
    super("Unexpected assign for proxy collection");
  }
}

/**
 * An object whose members are the entries of the adapter: `styles[id]` reads one, `styles[id] = style` writes it, and
 * `for (const style of styles)` goes through the values.
 */
export function collection<Value>(adapter: CollectionAdapter<Value>): Collection<Value> {
  const own = {
    [entriesKey]: { [Symbol.iterator]: () => adapter.entries()[Symbol.iterator]() },
    [writableKey]: adapter.set !== undefined,
    [modeKey]: adapter.mode ?? "record",
    [Symbol.toStringTag]: "Collection",
    *[Symbol.iterator]() {
      for (const [, value] of adapter.entries()) yield value;
    },
  };
  return new Proxy(own, {
    get: (target, key) => (typeof key === "symbol" || key in target ? Reflect.get(target, key) : adapter.get(key)),
    has: (target, key) => key in target || (typeof key === "string" && adapter.has(key)),
    set(_, key, value) {
      if (!adapter.set || typeof key === "symbol") throw new CollectionAssignError();
      if (value === undefined && adapter.remove) adapter.remove(key);
      else adapter.set(key, value);
      return true;
    },
  }) as unknown as Collection<Value>;
}

collection.entries = <Value>(of: Collection<Value>): Iterable<[key: string | number, value: Value]> =>
  (of as any)[entriesKey];

/** Removes every entry, or leaves it without a value where the adapter can't remove. */
collection.clear = (of: Collection<any>): void => {
  for (const [key] of [...collection.entries(of)]) of[key] = undefined;
};

export function isCollection(value: unknown): value is Collection<any> {
  return typeof value === "object" && value !== null && (value as any)[writableKey] !== undefined;
}

export function isWritableCollection(value: unknown): value is Collection<any> {
  return isCollection(value) && (value as any)[writableKey] === true;
}

export function collectionMode(of: Collection<any>): CollectionMode {
  return (of as any)[modeKey];
}
