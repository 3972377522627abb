/*
 * Stores entries in the built-in map and ties its reads and changes to one atom. Reads report to
 * the atom before they return, and changes report once the entries are updated, so that readers
 * which run again find the new state.
 */
import { LazyAtom } from "../state/LazyAtom.ts";

/** An observable map with a single signal: any change runs all its readers again. */
export class AtomMap<Key, Value> extends Map<Key, Value> {
  private readonly atom = new LazyAtom("AtomMap");

  constructor(entries: Iterable<readonly [Key, Value]> = []) {
    // Entries aren't passed on, because the built-in constructor would call the overridden set
    // before the atom exists.
    super();
    for (const [key, value] of entries) super.set(key, value);
  }

  /** Also reports a change if the value is the same, because its contents may have changed. */
  override set(key: Key, value: Value): this {
    super.set(key, value);
    this.atom.reportChanged();
    return this;
  }

  override delete(key: Key): boolean {
    const deleted = super.delete(key);
    if (deleted) this.atom.reportChanged();
    return deleted;
  }

  override clear(): void {
    // Reading the size through super doesn't make a reaction that clears the map depend on it.
    if (!super.size) return;
    super.clear();
    this.atom.reportChanged();
  }

  override get(key: Key): Value | undefined {
    this.atom.reportObserved();
    return super.get(key);
  }

  override has(key: Key): boolean {
    this.atom.reportObserved();
    return super.has(key);
  }

  override get size(): number {
    this.atom.reportObserved();
    return super.size;
  }

  /**
   * The map counts as observed from this call on, even if the iterator is never advanced.
   */
  override keys(): MapIterator<Key> {
    this.atom.reportObserved();
    return super.keys();
  }

  override values(): MapIterator<Value> {
    this.atom.reportObserved();
    return super.values();
  }

  override entries(): MapIterator<[Key, Value]> {
    this.atom.reportObserved();
    return super.entries();
  }

  override [Symbol.iterator](): MapIterator<[Key, Value]> {
    // No report is needed here, since entries makes it.
    return this.entries();
  }

  override forEach(callback: (value: Value, key: Key, map: Map<Key, Value>) => void, thisArg?: unknown): void {
    this.atom.reportObserved();
    super.forEach(callback, thisArg);
  }
}
