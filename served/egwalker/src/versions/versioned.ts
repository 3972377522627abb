import { VError } from "@zorvy/utils";
import { CACHE_MISS, type VersionedOwner, VersionedStore } from "./VersionedStore.ts";
import type { Versioner } from "./Versioner.ts";

/** The values of one owner by name, in the current version of the document. */
export interface VersionedStoreAccessor {
  get(key: PropertyKey): unknown;
  set(key: PropertyKey, value: unknown): void;
  delete(key: PropertyKey): void;
}

const storesKey = Symbol("VersionedStores");
const CAPACITY = 10;

/** Holds objects weakly, so that the cache doesn't keep them in memory. */
class ValueHolder {
  readonly #value: unknown;

  constructor(value: unknown) {
    this.#value = isObject(value) ? new WeakRef(value) : value;
  }

  get(): unknown {
    return this.#value instanceof WeakRef ? (this.#value.deref() ?? CACHE_MISS) : this.#value;
  }
}

function isObject(value: unknown): value is object {
  return (typeof value === "object" && value !== null) || typeof value === "function";
}

/** Creates the store for the values of an owner, which is destroyed with it. */
export function ensureVersionedStore(
  owner: Pick<VersionedOwner, "onDestroy">,
  capacity: number,
  versioner: Versioner,
): VersionedStoreAccessor {
  const store = new VersionedStore<Map<PropertyKey, ValueHolder>>(capacity, versioner);
  store.connectLifeCycle(owner);
  const known = () => {
    const values = store.get();
    return values === CACHE_MISS ? undefined : values;
  };
  const accessor: VersionedStoreAccessor = {
    get: (key) => {
      const holder = known()?.get(key);
      return holder ? holder.get() : CACHE_MISS;
    },
    set(key, value) {
      let values = known();
      if (!values) store.set((values = new Map()));
      values.set(key, new ValueHolder(value));
    },
    delete: (key) => void known()?.delete(key),
  };
  (owner as { [storesKey]?: VersionedStoreAccessor })[storesKey] = accessor;
  return accessor;
}

type Reader<This, Value> = (this: This) => Value;
type ReaderContext<This> = ClassGetterDecoratorContext<This> | ClassMethodDecoratorContext<This>;
type ReaderDecorator = <This extends VersionedOwner, Value>(
  read: Reader<This, Value>,
  context: ReaderContext<This>,
) => Reader<This, Value>;

/**
 * Decorator for a getter, or a method without arguments, that is evaluated once for each version of the document:
 * `@versioned`, or `@versioned(3)` to store only the latest three versions. Always evaluated while the document may
 * change.
 */
export function versioned(capacity: number): ReaderDecorator;
export function versioned<This extends VersionedOwner, Value>(
  read: Reader<This, Value>,
  context: ReaderContext<This>,
): Reader<This, Value>;
export function versioned(first: unknown, context?: ReaderContext<VersionedOwner>): unknown {
  if (typeof first === "number" && !context) {
    return (read: Reader<VersionedOwner, unknown>, { name }: ReaderContext<VersionedOwner>) =>
      remember(read, name, first);
  }
  if (typeof first !== "function" || !context) throw new VError("Invalid arguments versioned decorator");
  return remember(first as Reader<VersionedOwner, unknown>, context.name, CAPACITY);
}

function remember(read: Reader<VersionedOwner, unknown>, name: PropertyKey, capacity: number) {
  return function (this: VersionedOwner & { [storesKey]?: VersionedStoreAccessor }): unknown {
    if (!this.versioner.isEnabled()) return read.call(this);
    const values = this[storesKey] ?? ensureVersionedStore(this, capacity, this.versioner);
    const known = values.get(name);
    if (known !== CACHE_MISS) return known;
    const value = read.call(this);
    values.set(name, value);
    return value;
  };
}
