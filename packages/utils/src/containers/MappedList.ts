import { LinkedList, ListItem } from "./LinkedList.ts";

/** A linked list of distinct values that finds the item of a value, and so its neighbours, in constant time. */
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

  /** A copy of the part that begins with a value. */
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

  /** A value that is in the list already stays where it is. */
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
