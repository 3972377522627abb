import { type Compare, SkipMap } from "@zorvy/utils";
import { GranularObservableMap } from "./GranularObservableMap.ts";

/** A sorted map with a signal for each key: a change only notifies the readers of that key. */
export class GranularObservableSkipMap<Key, Value> extends SkipMap<Key, Value> {
  private readonly store: GranularObservableMap<Key, Value>;

  constructor(compare?: Compare<Key>) {
    const store = new GranularObservableMap<Key, Value>();
    super(compare, store);
    this.store = store;
  }

  override get size(): number {
    return this.store.size;
  }

  override keys(): IterableIterator<Key> {
    this.store.keys();
    return super.keys();
  }

  override values(): IterableIterator<Value> {
    this.store.keys();
    return super.values();
  }

  override entries(): IterableIterator<[Key, Value]> {
    this.store.keys();
    return super.entries();
  }
}
