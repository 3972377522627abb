import { VError } from "../errors/VError.ts";
import { ChainIterator } from "./ChainIterator.ts";
import type { ValueIterator } from "./ValueIterator.ts";

/** A node of a linked list. Adding it to another position or list moves it. */
export class ListItem<T> {
  next: ListItem<T> | undefined;
  prev: ListItem<T> | undefined;
  /** The list that contains the item now. */
  list: LinkedList<T> | undefined;

  constructor(public value: T) {}

  /** Returns `x` if it is an item already, otherwise a new item with this value. */
  static from<T>(x: T | ListItem<T>): ListItem<T> {
    return x instanceof ListItem ? x : new this(x);
  }

  /** Returns the value of an item, or `x` itself if it isn't an item. */
  static valueOf<T>(x: T | ListItem<T>): T {
    return x instanceof ListItem ? x.value : x;
  }

  /** Inserts the item between two neighbours. At an end of the list, one of them is `undefined`. */
  links(prev: ListItem<T> | undefined, next: ListItem<T> | undefined): void {
    if (prev) prev.list?.insertAfter(prev, this);
    else if (next) next.list?.insertBefore(next, this);
  }

  /** Removes the item from its list. */
  unlink(): void {
    this.list?.deleteNode(this);
  }
}

/**
 * A doubly linked list: inserting next to a known item and removing it take constant time.
 *
 * Methods that add something take a value or an item. Derived lists only override `place`, which adds all items,
 * `deleteNode`, which removes them, and the getters `left`, `right` and `size`.
 */
export class LinkedList<T> {
  /** The class of new items. Derived lists can override it. */
  static readonly ItemConstructor: typeof ListItem = ListItem;

  private leftItem: ListItem<T> | undefined;
  private rightItem: ListItem<T> | undefined;
  private count = 0;

  get left(): ListItem<T> | undefined {
    return this.leftItem;
  }

  get right(): ListItem<T> | undefined {
    return this.rightItem;
  }

  get size(): number {
    return this.count;
  }

  firstNode(): ListItem<T> | undefined {
    return this.left;
  }

  lastNode(): ListItem<T> | undefined {
    return this.right;
  }

  first(): T | undefined {
    return this.left?.value;
  }

  last(): T | undefined {
    return this.right?.value;
  }

  /** Returns the item at an index; -1 is the last one. */
  nodeAt(index: number): ListItem<T> | undefined {
    const { size } = this;
    const position = index < 0 ? index + size : index;
    if (position < 0 || position >= size) return undefined;
    let item: ListItem<T> | undefined;
    if (position < size / 2) {
      item = this.left;
      for (let i = 0; i < position; i++) item = item?.next;
    } else {
      item = this.right;
      for (let i = size - 1; i > position; i--) item = item?.prev;
    }
    return item;
  }

  at(index: number): T | undefined {
    return this.nodeAt(index)?.value;
  }

  findNode(predicate: (value: T, index: number) => boolean): ListItem<T> | undefined {
    let index = 0;
    for (let item = this.left; item; item = item.next) if (predicate(item.value, index++)) return item;
    return undefined;
  }

  find(predicate: (value: T, index: number) => boolean): T | undefined {
    return this.findNode(predicate)?.value;
  }

  [Symbol.iterator](): ValueIterator<T> {
    return new ChainIterator<T>(this.left, "next");
  }

  get reversed(): ValueIterator<T> {
    return new ChainIterator<T>(this.right, "prev");
  }

  pushNode(x: T | ListItem<T>): ListItem<T> {
    return this.place(x, undefined);
  }

  unshiftNode(x: T | ListItem<T>): ListItem<T> {
    return this.place(x, this.leftItem);
  }

  push(x: T | ListItem<T>): this {
    this.pushNode(x);
    return this;
  }

  unshift(x: T | ListItem<T>): this {
    this.unshiftNode(x);
    return this;
  }

  insertBefore(item: ListItem<T>, x: T | ListItem<T>): ListItem<T> {
    return this.place(x, item);
  }

  insertAfter(item: ListItem<T>, x: T | ListItem<T>): ListItem<T> {
    return this.place(x, item.next);
  }

  /** Inserts before the item at an index. An index beyond the ends inserts at the end. */
  insertAt(index: number, x: T | ListItem<T>): ListItem<T> {
    if (index >= this.size) return this.pushNode(x);
    return this.place(x, this.nodeAt(index) ?? this.leftItem);
  }

  popNode(): ListItem<T> | undefined {
    const item = this.rightItem;
    if (item) this.deleteNode(item);
    return item;
  }

  shiftNode(): ListItem<T> | undefined {
    const item = this.leftItem;
    if (item) this.deleteNode(item);
    return item;
  }

  pop(): T | undefined {
    return this.popNode()?.value;
  }

  shift(): T | undefined {
    return this.shiftNode()?.value;
  }

  deleteAt(index: number): this {
    const item = this.nodeAt(index);
    return item ? this.deleteNode(item) : this;
  }

  deleteNode(item: ListItem<T>): this {
    if (item.list !== this) throw new VError("The item belongs to another list");
    const { next, prev } = item;
    if (prev) prev.next = next;
    else this.leftItem = next;
    if (next) next.prev = prev;
    else this.rightItem = prev;
    item.next = item.prev = item.list = undefined;
    this.count--;
    return this;
  }

  clear(): this {
    for (let item = this.leftItem; item; ) {
      const { next } = item;
      item.next = item.prev = item.list = undefined;
      item = next;
    }
    this.leftItem = this.rightItem = undefined;
    this.count = 0;
    return this;
  }

  /** Inserts before `next`, or at the end if it is `undefined`. */
  protected place(x: T | ListItem<T>, next: ListItem<T> | undefined): ListItem<T> {
    const item = (this.constructor as typeof LinkedList).ItemConstructor.from(x);
    if (item === next) return item;
    item.list?.deleteNode(item);
    const prev = next ? next.prev : this.rightItem;
    item.list = this;
    item.next = next;
    item.prev = prev;
    if (prev) prev.next = item;
    else this.leftItem = item;
    if (next) next.prev = item;
    else this.rightItem = item;
    this.count++;
    return item;
  }
}
