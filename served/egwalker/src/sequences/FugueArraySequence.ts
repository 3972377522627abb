/*
 * Finds the place of a new item by rebuilding the tree of unsettled items around the target on
 * each call. The new item already has its parent links but isn't in the list yet, so it is
 * compared only with its siblings, whose descendants then lead to the exact position.
 */
import { type FugueItem, FugueSequence } from "./FugueSequence.ts";
import type { SequenceValue } from "./SequenceItem.ts";

type Sides<Item> = Record<"left" | "right", Item[]>;

/**
 * A simpler and slower implementation with the same order as `FugueSequence`: it sorts all items between two settled
 * ones into arrays of siblings. Tests compare the two.
 */
export class FugueArraySequence<Value extends SequenceValue = SequenceValue> extends FugueSequence<Value> {
  protected override findPlace(item: FugueItem<Value>, target: FugueItem<Value>): FugueItem<Value> {
    type Item = FugueItem<Value>;
    let start: Item = target;
    while (!start.settled) start = start.prev!;

    const children = new Map<Item, Sides<Item>>();
    const childrenOf = (parent: Item): Sides<Item> => {
      const sides = children.get(parent) ?? { left: [], right: [] };
      children.set(parent, sides);
      return sides;
    };
    const siblingsOf = (child: Item): Item[] =>
      child.isFree ? childrenOf(start).right : childrenOf(child.parent!)[child.isLeft ? "left" : "right"];
    for (let other = start.next; other && !other.settled; other = other.next) siblingsOf(other).push(other);

    const siblings = siblingsOf(item);
    const behind = siblings.findIndex((sibling) => item.value!.compareTo(sibling.value!) < 0);
    // At 2 the item goes behind sibling 1, and at -1, where it sorts before none, behind the last.
    // At 0 this also gives the last one, so the next line has to rule that out.
    const before = siblings.at(behind < 0 ? -1 : behind - 1);
    if (before && behind !== 0) return lastOf(before, (parent) => childrenOf(parent).right.at(-1));
    if (item.isFree) return start;
    if (!item.isLeft) return item.parent!;
    // A first left child goes before all that hangs left of the next sibling, or directly before
    // its parent if it has no siblings.
    return lastOf(siblings[0] ?? item.parent!, (parent) => childrenOf(parent).left[0]).prev!;
  }
}

/** Follows `childOf` to the last item. */
function lastOf<Item>(item: Item, childOf: (parent: Item) => Item | undefined): Item {
  for (let child = childOf(item); child; child = childOf(item)) item = child;
  return item;
}
