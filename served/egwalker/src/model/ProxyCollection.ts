import { VError } from "@zorvy/utils";

/** Gives a collection access to the entries of its owner. */
export interface CollectionAdapter<Value> {
  get(key: string): Value | undefined;
  has(key: string): boolean;
  readonly iterable: Iterable<Value>;
  /** Only defined if the collection is writable. */
  set?(key: string, value: Value): void;
}

/** A collection view of entries that a node stores itself. */
export class ProxyCollection<Value> implements Iterable<Value> {
  constructor(private readonly adapter: CollectionAdapter<Value>) {}

  get isWritable(): boolean {
    return this.adapter.set !== undefined;
  }

  get(key: string): Value | undefined {
    return this.adapter.get(key);
  }

  has(key: string): boolean {
    return this.adapter.has(key);
  }

  set(key: string, value: Value): void {
    if (!this.adapter.set) throw new VError("Cannot update non-writable collection");
    this.adapter.set(key, value);
  }

  [Symbol.iterator](): Iterator<Value> {
    return this.adapter.iterable[Symbol.iterator]();
  }
}

export function proxyCollection<Value>(adapter: CollectionAdapter<Value>): ProxyCollection<Value> {
  return new ProxyCollection(adapter);
}
