import { RedBlackTree, VError } from "@zorvy/utils";
import type { SequenceItem, SequenceValue } from "./SequenceItem.ts";

/** Exact in a double, and enough for millions of items. */
const LARGEST_ORDER = 2 ** 50;
/** Between items that are added at the end. */
const STEP = 2 ** 20;
/** A stretch of twice the length may hold this many times the items before they are spread anew. */
const DENSITY_GROWTH = 1.4;

/**
 * A list that several replicas change at the same time, and that reads the same on all of them once each has seen every
 * event.
 *
 * The items that all replicas know are a plain list. Only what was put between two of them since then remembers where
 * it was put, so it doesn't matter whether a replica has made, loaded or already forgotten what is old.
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
    /** The item in front of all others. */
    readonly root: Item,
  ) {
    root.sequence = this as unknown as Sequence<Value>;
    this.last = root;
  }

  /** Puts an item behind the target, in front of the next one that its event knows, also if that was removed. */
  addAfter(target: Item, item: Item): void {
    this.#checkTarget(target);
    let next = target.next;
    while (next && !next.isPresent) next = next.next;
    this.#link(this.place(item, target, next), item);
  }

  /** Puts an item in front of the target, behind the last one there that its event knows. */
  addBefore(target: Item, item: Item): void {
    this.#checkTarget(target);
    let { prev } = target;
    while (prev && !prev.isPresent) prev = prev.prev;
    if (!prev) throw new VError("Nothing stands before the root of a sequence");
    this.addAfter(prev, item);
  }

  /**
   * Puts the second half of a value that was divided behind the first. What was put behind the whole comes behind it.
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

  /** The items for which the test holds when they are added, in their order. It is kept as items come and go. */
  filter(holds: (item: Item) => boolean): RedBlackTree<Item> {
    const items = new RedBlackTree<Item>((a, b) => a.order - b.order);
    for (let item = this.root.next; item; item = item.next) if (holds(item)) items.add(item);
    this.#filtered.push({ holds, items });
    return items;
  }

  /** Returns the item behind which the new one belongs: the target, or one of those between it and the next. */
  protected abstract place(item: Item, target: Item, next: Item | undefined): Item;

  protected abstract placeHalf(item: Item, target: Item): void;

  /** The item has left, and should keep no others in memory. */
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

/** Spreads the items around one evenly, over the shortest stretch that leaves enough room between them. */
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
