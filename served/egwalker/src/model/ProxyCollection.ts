import { VError } from "@zorvy/utils";

/** How a collection reaches the entries that its owner keeps. */
export interface CollectionAdapter<Value> {
  get(key: string): Value | undefined;
  has(key: string): boolean;
  readonly iterable: Iterable<Value>;
  /** Its presence makes the collection writable. */
  set?(key: string, value: Value): void;
}

/** A view of entries that a node keeps in its own way. */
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
