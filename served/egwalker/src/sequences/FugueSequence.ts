import { FollowingItem } from "./FollowingItem.ts";
import { Sequence } from "./Sequence.ts";
import type { SequenceValue } from "./SequenceItem.ts";

/**
 * Hangs on the item that it was put behind, or else on the one that it was put in front of. All that hangs on an item
 * is behind it on its right side, and in front of it on its left.
 */
export class FugueItem<Value extends SequenceValue = SequenceValue> extends FollowingItem<Value> {
  /** The item on whose left side it hangs. On a right side it follows. */
  successor: this | undefined;

  get parent(): this | undefined {
    return this.successor ?? this.leader;
  }

  get isLeft(): boolean {
    return this.successor !== undefined;
  }

  /** Whether it hangs on an item that all replicas know, and so on none. */
  get isFree(): boolean {
    return this.parent === undefined || this.parent.settled;
  }
}

/** The sequence of documents. Words that are typed in one place at the same time follow each other and don't mix. */
export class FugueSequence<Value extends SequenceValue = SequenceValue> extends Sequence<Value, FugueItem<Value>> {
  protected override place(
    item: FugueItem<Value>,
    target: FugueItem<Value>,
    next: FugueItem<Value> | undefined,
  ): FugueItem<Value> {
    let successor = next && !next.settled && (target.settled || hangsRightOf(target, next)) ? next : undefined;
    // What comes in front of that in any case hangs beside it.
    while (successor && item.value!.compareTo(successor.value!) < 0) successor = successor.successor;
    if (successor && !successor.settled) item.successor = successor;
    else if (!target.settled) item.follow(target);
    return target.next === next ? target : this.findPlace(item, target, next);
  }

  /** Looks among the items that the event of the new one doesn't know, and that stand between its neighbours. */
  protected findPlace(
    item: FugueItem<Value>,
    target: FugueItem<Value>,
    next: FugueItem<Value> | undefined,
  ): FugueItem<Value> {
    return findPrevious(item, target, next);
  }

  protected override placeHalf(item: FugueItem<Value>, target: FugueItem<Value>): void {
    item.followAsHalf(target);
  }

  protected override forget(item: FugueItem<Value>): void {
    item.leave();
    item.successor = undefined;
  }
}

/** Whether the next item that exists is among all that hangs on the right side of the target. */
function hangsRightOf(target: FugueItem<any>, next: FugueItem<any>): boolean {
  for (let child = target.follower; child; child = child.sibling) if (child.order >= next.order) return true;
  return false;
}

/** Compares the item with its siblings only: what hangs on one of them stays with it. */
function findPrevious<Item extends FugueItem<any>>(item: Item, target: Item, next: Item | undefined): Item {
  const siblings = new Map<Item, Item | undefined>();
  const siblingOf = (other: Item): Item | undefined => {
    const path: Item[] = [];
    let sibling: Item | undefined;
    for (let above: Item | undefined = other; above; above = above.isFree ? undefined : above.parent) {
      if (siblings.has(above)) {
        sibling = siblings.get(above);
        break;
      }
      path.push(above);
      if (item.isFree ? above.isFree : above.parent === item.parent && above.isLeft === item.isLeft) {
        sibling = above;
        break;
      }
    }
    for (const known of path) siblings.set(known, sibling);
    return sibling;
  };
  let previous = target;
  for (let other = target.next; other && other !== next; other = other.next) {
    const sibling = siblingOf(other);
    if (sibling ? item.value!.compareTo(sibling.value!) < 0 : !item.isLeft) break;
    previous = other;
  }
  return previous;
}
