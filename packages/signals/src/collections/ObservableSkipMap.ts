/*
 * Reading methods register with the atom before the inherited lookup, and writing methods report
 * to it after the inherited change, so that readers run against the finished map.
 */
import { SkipMap } from "@zorvy/utils";
import { LazyAtom } from "../state/LazyAtom.ts";

/**
 * Shared by all maps of the module, so that their atoms get different names:
 * `ObservableSkipMap-0`, then `ObservableSkipMap-1`.
 */
let count = 0;

/** A sorted map with a single signal: any change runs all its readers again. */
export class ObservableSkipMap<Key, Value> extends SkipMap<Key, Value> {
  private readonly atom = new LazyAtom(`ObservableSkipMap-${count++}`);

  override get size(): number {
    this.atom.reportObserved();
    return super.size;
  }

  override has(key: Key): boolean {
    this.atom.reportObserved();
    return super.has(key);
  }

  override get(key: Key): Value | undefined {
    this.atom.reportObserved();
    return super.get(key);
  }

  override keys(): IterableIterator<Key> {
    this.atom.reportObserved();
    return super.keys();
  }

  override values(): IterableIterator<Value> {
    this.atom.reportObserved();
    return super.values();
  }

  override entries(): IterableIterator<[Key, Value]> {
    this.atom.reportObserved();
    return super.entries();
  }

  override set(key: Key, value: Value): this {
    super.set(key, value);
    this.atom.reportChanged();
    return this;
  }

  override delete(key: Key): boolean {
    const deleted = super.delete(key);
    // Reported even if `deleted` is false, so removing an absent key also runs the readers again.
    this.atom.reportChanged();
    return deleted;
  }

  override clear(): void {
    super.clear();
    this.atom.reportChanged();
  }
}
