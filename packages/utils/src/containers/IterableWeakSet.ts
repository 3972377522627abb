/*
 * Holds members weakly in two structures: an ordered set of weak references for iteration, and a
 * weak map from each member to its reference for lookup. Adding fills both and registers the
 * member, so that its reference is dropped after collection. Iteration, counting and clearing all
 * go through one generator that skips dead references.
 */
import { type ValueIterator, WrappedIterator } from "./ValueIterator.ts";

/** A set that doesn't keep its members alive, but can still be iterated, in insertion order. */
export class IterableWeakSet<T extends WeakKey> {
  private readonly references = new Set<WeakRef<T>>();
  private referenceOf = new WeakMap<T, WeakRef<T>>();
  /**
   * The held value is the reference, because holding the member itself would keep it alive. The
   * weak map needs no cleanup here.
   */
  private readonly registry = new FinalizationRegistry<WeakRef<T>>((reference) => this.references.delete(reference));

  constructor(members: Iterable<T> = []) {
    for (const member of members) this.add(member);
  }

  /** The number of members that are still alive. Counted at each access. */
  get size(): number {
    // `references.size` could be too high, as a collected member's reference stays until the
    // registry's callback runs.
    let size = 0;
    for (const _ of this) size++;
    return size;
  }

  has(member: T): boolean {
    return this.referenceOf.has(member);
  }

  add(member: T): this {
    // Adding a member again keeps its place and avoids a second reference, which would yield it
    // twice.
    if (this.has(member)) return this;
    const reference = new WeakRef(member);
    this.referenceOf.set(member, reference);
    this.references.add(reference);
    // The last argument is the token by which `delete` and `clear` unregister the member.
    this.registry.register(member, reference, member);
    return this;
  }

  delete(member: T): boolean {
    const reference = this.referenceOf.get(member);
    if (!reference) return false;
    this.registry.unregister(member);
    this.references.delete(reference);
    return this.referenceOf.delete(member);
  }

  clear(): void {
    // Must run before the references are cleared, because the iteration reads them.
    for (const member of this) this.registry.unregister(member);
    this.references.clear();
    // A WeakMap can't be emptied, so it is replaced.
    this.referenceOf = new WeakMap();
  }

  values(): ValueIterator<T> {
    return new WrappedIterator(this.living());
  }

  keys(): ValueIterator<T> {
    return this.values();
  }

  entries(): ValueIterator<[T, T]> {
    return this.values().map((member) => [member, member]);
  }

  forEach(callback: (member: T, key: T, set: this) => void, thisArgument?: unknown): void {
    for (const member of this) callback.call(thisArgument, member, member, this);
  }

  [Symbol.iterator](): ValueIterator<T> {
    return this.values();
  }

  get [Symbol.toStringTag](): string {
    return "IterableWeakSet";
  }

  private *living(): Generator<T, undefined> {
    for (const reference of this.references) {
      const member = reference.deref();
      if (member) yield member;
    }
  }
}
