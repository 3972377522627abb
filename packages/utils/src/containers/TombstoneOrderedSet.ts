import { ChainIterator } from "./ChainIterator.ts";
import { type Compare, defaultCompare } from "./defaultCompare.ts";
import { LinkedList, ListItem } from "./LinkedList.ts";
import { type RedBlackNode, RedBlackTree } from "./RedBlackTree.ts";
import type { ValueIterator } from "./ValueIterator.ts";

/** A member of the set. `next` and `prev` are its neighbours, including tombstones. */
export class OrderedSetEntry<T> extends ListItem<T> {
  /** The member's node in the sorted tree, or `undefined` for a tombstone. */
  node: RedBlackNode<OrderedSetEntry<T>> | undefined;

  get isTomb(): boolean {
    return this.node === undefined;
  }
}

/**
 * A sorted set in which removed members can stay at their positions, as tombstones.
 *
 * Live members are found by comparison, and each key has only one. Tombstones are found only by identity and by
 * iteration. Sizes and iterations include them.
 */
export class TombstoneOrderedSet<T> {
  private readonly members = new LinkedList<T>();
  private readonly live: RedBlackTree<OrderedSetEntry<T>>;
  private readonly entries = new Map<T, OrderedSetEntry<T>>();

  constructor(readonly compare: Compare<T> = defaultCompare) {
    this.live = new RedBlackTree((a, b) => compare(a.value, b.value));
  }

  static from<T>(values: Iterable<T>, compare?: Compare<T>): TombstoneOrderedSet<T> {
    const set = new TombstoneOrderedSet(compare);
    for (const value of values) set.add(value);
    return set;
  }

  static clone<T>(set: TombstoneOrderedSet<T>): TombstoneOrderedSet<T> {
    const copy = new TombstoneOrderedSet(set.compare);
    for (const value of set) {
      const entry = new OrderedSetEntry(value);
      if (!set.get(value)!.isTomb) entry.node = copy.live.add(entry);
      copy.members.push(entry);
      copy.entries.set(value, entry);
    }
    return copy;
  }

  size(): number {
    return this.members.size;
  }

  has(value: T): boolean {
    return this.entries.has(value);
  }

  get(value: T): OrderedSetEntry<T> | undefined {
    return this.entries.get(value);
  }

  /**
   * Adds a live member, or replaces the one that compares as equal. If `value` is a tombstone of this set, it stays
   * one.
   */
  add(value: T): OrderedSetEntry<T> {
    const known = this.entries.get(value);
    if (known) return known;
    const added = new OrderedSetEntry(value);
    const node = this.live.ensureNode(added);
    const entry = node.value;
    if (entry !== added) {
      this.entries.delete(entry.value);
      entry.value = value;
    } else {
      entry.node = node;
      const next = node.next?.value;
      if (next) this.members.insertBefore(next, entry);
      else this.members.push(entry);
    }
    this.entries.set(value, entry);
    return entry;
  }

  push(...values: T[]): void {
    for (const value of values) this.add(value);
  }

  /** Adds a tombstone before all other members. */
  addTomb(value: T): OrderedSetEntry<T> {
    if (this.has(value)) this.delete(value);
    const entry = new OrderedSetEntry(value);
    this.members.unshift(entry);
    this.entries.set(value, entry);
    return entry;
  }

  /** Turns a live member into a tombstone. Returns `false` if `value` isn't a live member. */
  makeTomb(value: T): boolean {
    const entry = this.entries.get(value);
    if (!entry?.node) return false;
    this.live.deleteNode(entry.node);
    entry.node = undefined;
    return true;
  }

  /** Removes `value` itself, or else the live member that compares as equal. Returns whether there was one. */
  delete(value: T): boolean {
    const entry = this.entries.get(value) ?? this.live.findNode(new OrderedSetEntry(value))?.value;
    if (!entry) return false;
    if (entry.node) this.live.deleteNode(entry.node);
    this.members.deleteNode(entry);
    return this.entries.delete(entry.value);
  }

  clear(): void {
    this.live.clear();
    this.members.clear();
    this.entries.clear();
  }

  first(): T | undefined {
    return this.members.first();
  }

  last(): T | undefined {
    return this.members.last();
  }

  shift(): T | undefined {
    return this.removeEnd(this.members.left);
  }

  pop(): T | undefined {
    return this.removeEnd(this.members.right);
  }

  [Symbol.iterator](): ValueIterator<T> {
    return this.values();
  }

  values(): ValueIterator<T> {
    return this.members[Symbol.iterator]();
  }

  reversed(): ValueIterator<T> {
    return this.members.reversed;
  }

  /** Iterates forward from the smallest live member that is greater than or equal to `value`. */
  iterateNext(value: T): ValueIterator<T> {
    return new ChainIterator<T>(this.live.findGteNode(new OrderedSetEntry(value))?.value, "next");
  }

  /** Iterates backward from the largest live member that is less than or equal to `value`. */
  iteratePrev(value: T): ValueIterator<T> {
    return new ChainIterator<T>(this.live.findLteNode(new OrderedSetEntry(value))?.value, "prev");
  }

  private removeEnd(entry: ListItem<T> | undefined): T | undefined {
    if (entry) this.delete(entry.value);
    return entry?.value;
  }
}
