import { RedBlackTree, VError } from "@zorvy/utils";
import type { SequenceItem, SequenceValue } from "./SequenceItem.ts";

/** The highest order key: exact in a double, and enough for millions of items. */
const LARGEST_ORDER = 2 ** 50;
/** The distance between the order keys of items that are added at the end. */
const STEP = 2 ** 20;
/**
 * By how many times the number of items may grow when the range of order keys is doubled, before the keys are
 * redistributed.
 */
const DENSITY_GROWTH = 1.4;

/**
 * A list that several replicas edit concurrently, and that is equal on all of them once they have the same events.
 *
 * Settled items, which all replicas have received, are a plain list. Only newer items store the position at which they
 * were inserted. So it doesn't matter whether a replica has created, loaded or already forgotten older items.
 */
export abstract class Sequence<
  Value extends SequenceValue = SequenceValue,
  Item extends SequenceItem<Value> = SequenceItem<Value>,
> {
  /** The last item, or the root of an empty sequence. */
  last: Item;
  readonly #filtered: { holds: (item: Item) => boolean; items: RedBlackTree<Item> }[] = [];

  constructor(
    readonly owner: unknown,
    /** The item before all others. */
    readonly root: Item,
  ) {
    root.sequence = this as unknown as Sequence<Value>;
    this.last = root;
  }

  /**
   * Inserts an item after `target` and before the next item that is known in the current version, even if that was
   * deleted.
   */
  addAfter(target: Item, item: Item): void {
    this.#checkTarget(target);
    let next = target.next;
    while (next && !next.isPresent) next = next.next;
    this.#link(this.place(item, target, next), item);
  }

  /** Inserts an item before `target` and after the previous item that is known in the current version. */
  addBefore(target: Item, item: Item): void {
    this.#checkTarget(target);
    let { prev } = target;
    while (prev && !prev.isPresent) prev = prev.prev;
    if (!prev) throw new VError("Nothing stands before the root of a sequence");
    this.addAfter(prev, item);
  }

  /**
   * Inserts the second half of a divided value after the first. Items that were inserted after the whole value come
   * after the second half.
   */
  divide(target: Item, item: Item): void {
    this.#checkTarget(target);
    this.placeHalf(item, target);
    this.#link(target, item);
  }

  remove(item: Item): void {
    this.#checkTarget(item);
    if (item === this.root) throw new VError("The root of a sequence can't be removed");
    for (const { items } of this.#filtered) items.delete(item);
    const { prev, next } = item;
    prev!.next = next;
    if (next) next.prev = prev;
    else this.last = prev!;
    item.prev = item.next = item.sequence = undefined;
    this.forget(item);
  }

  /**
   * Returns the items for which `holds` is true when they are added, in their order. The result is updated as items are
   * added and removed.
   */
  filter(holds: (item: Item) => boolean): RedBlackTree<Item> {
    const items = new RedBlackTree<Item>((a, b) => a.order - b.order);
    for (let item = this.root.next; item; item = item.next) if (holds(item)) items.add(item);
    this.#filtered.push({ holds, items });
    return items;
  }

  /** Returns the item after which the new one belongs: `target`, or one between it and `next`. */
  protected abstract place(item: Item, target: Item, next: Item | undefined): Item;

  protected abstract placeHalf(item: Item, target: Item): void;

  /** Called when an item was removed. It must not keep other items in memory. */
  protected abstract forget(item: Item): void;

  #link(prev: Item, item: Item): void {
    if (item.sequence) throw new VError("Node can't be assigned to another tree");
    const { next } = prev;
    if (!next && prev.order + STEP < LARGEST_ORDER) {
      item.order = prev.order + STEP;
    } else {
      if (gapBehind(prev) < 2) spread(prev);
      item.order = prev.order + Math.floor(gapBehind(prev) / 2);
    }
    item.sequence = this as unknown as Sequence<Value>;
    item.prev = prev;
    item.next = next;
    prev.next = item;
    if (next) next.prev = item;
    else this.last = item;
    for (const { holds, items } of this.#filtered) if (holds(item)) items.add(item);
  }

  #checkTarget(target: Item): void {
    if (target.sequence !== (this as unknown)) throw new VError("Insertion target is not mine");
  }
}

function gapBehind({ order, next }: SequenceItem<any>): number {
  return (next?.order ?? LARGEST_ORDER) - order;
}

/** Redistributes the order keys around an item evenly, over the shortest range that leaves large enough gaps. */
function spread(item: SequenceItem<any>): void {
  let [first, last, count] = [item, item, 1];
  let [width, capacity, start] = [32, 6, 0];
  do {
    width *= 2;
    capacity *= DENSITY_GROWTH;
    start = Math.floor(item.order / width) * width;
    for (; first.prev && first.prev.order >= start; count++) first = first.prev;
    for (; last.next && last.next.order < start + width; count++) last = last.next;
  } while (count > capacity && width < LARGEST_ORDER);
  const step = Math.floor(width / count);
  for (let order = start; count--; order += step) {
    first.order = order;
    first = first.next!;
  }
}
