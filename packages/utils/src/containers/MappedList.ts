import { LinkedList, ListItem } from "./LinkedList.ts";

/** A linked list of distinct values that finds the item of a value in constant time. */
export class MappedList<T> extends LinkedList<T> {
  private readonly items = new Map<T, ListItem<T>>();

  getNode(value: T): ListItem<T> | undefined {
    return this.items.get(value);
  }

  hasNode(value: T): boolean {
    return this.getNode(value) !== undefined;
  }

  has(value: T): boolean {
    return this.hasNode(value);
  }

  delete(x: T | ListItem<T>): this {
    const item = this.items.get(ListItem.valueOf(x));
    return item ? this.deleteNode(item) : this;
  }

  clone(): MappedList<T> {
    return copyFrom(this.left);
  }

  /** Returns a copy of the list from `value` to the end, which is empty if the list doesn't contain it. */
  cloneFrom(value: T): MappedList<T> {
    return copyFrom(this.getNode(value));
  }

  override deleteNode(item: ListItem<T>): this {
    super.deleteNode(item);
    this.items.delete(item.value);
    return this;
  }

  override clear(): this {
    this.items.clear();
    return super.clear();
  }

  /** A value that the list contains already keeps its position. */
  protected override place(x: T | ListItem<T>, next: ListItem<T> | undefined): ListItem<T> {
    const present = this.items.get(ListItem.valueOf(x));
    if (present) return present;
    const item = super.place(x, next);
    this.items.set(item.value, item);
    return item;
  }
}

function copyFrom<T>(item: ListItem<T> | undefined): MappedList<T> {
  const copy = new MappedList<T>();
  for (let current = item; current; current = current.next) copy.push(current.value);
  return copy;
}
