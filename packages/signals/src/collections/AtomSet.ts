/*
 * Extends the built-in set so that reads go through observe and changes notify the same atom.
 * Adding a present value, deleting an absent one and clearing an empty set change nothing and
 * notify nobody.
 */
import { LazyAtom } from "../state/LazyAtom.ts";

/** An observable set with a single signal: any change runs all its readers again. */
export class AtomSet<Value> extends Set<Value> {
  private readonly atom = new LazyAtom("AtomSet");

  constructor(values: Iterable<Value> = []) {
    // The values are added below through super, because the built-in constructor would call the
    // overridden add before the atom exists.
    super();
    for (const value of values) super.add(value);
  }

  /** Makes the current reaction depend on the set without reading it. */
  observe(): void {
    this.atom.reportObserved();
  }

  override add(value: Value): this {
    // Asking through super keeps a reaction that only adds values from depending on the set.
    if (super.has(value)) return this;
    super.add(value);
    this.atom.reportChanged();
    return this;
  }

  override delete(value: Value): boolean {
    const deleted = super.delete(value);
    if (deleted) this.atom.reportChanged();
    return deleted;
  }

  override clear(): void {
    if (!super.size) return;
    super.clear();
    this.atom.reportChanged();
  }

  override has(value: Value): boolean {
    this.observe();
    return super.has(value);
  }

  override get size(): number {
    this.observe();
    return super.size;
  }

  override values(): SetIterator<Value> {
    this.observe();
    return super.values();
  }

  /**
   * In a set the keys are the values, so this shares the iterator and its report.
   */
  override keys(): SetIterator<Value> {
    return this.values();
  }

  override entries(): SetIterator<[Value, Value]> {
    this.observe();
    return super.entries();
  }

  override [Symbol.iterator](): SetIterator<Value> {
    return this.values();
  }

  override forEach(callback: (value: Value, key: Value, set: Set<Value>) => void, thisArg?: unknown): void {
    this.observe();
    super.forEach(callback, thisArg);
  }
}
