import { FollowingItem } from "./FollowingItem.ts";
import { Sequence } from "./Sequence.ts";
import type { SequenceValue } from "./SequenceItem.ts";

/**
 * An item in a tree. Its parent is the item before it at the time of the insertion, or else the item after it. In the
 * sequence, left children come before their parent, and right children after it.
 */
export class FugueItem<Value extends SequenceValue = SequenceValue> extends FollowingItem<Value> {
  /** The parent of a left child. The parent of a right child is its `leader`. */
  successor: this | undefined;

  get parent(): this | undefined {
    return this.successor ?? this.leader;
  }

  get isLeft(): boolean {
    return this.successor !== undefined;
  }

  /** Whether the item has no parent, or a settled one, which counts as none. */
  get isFree(): boolean {
    return this.parent === undefined || this.parent.settled;
  }
}

/**
 * The sequence type that documents use. Words that are typed concurrently at the same position aren't interleaved.
 */
export class FugueSequence<Value extends SequenceValue = SequenceValue> extends Sequence<Value, FugueItem<Value>> {
  protected override place(
    item: FugueItem<Value>,
    target: FugueItem<Value>,
    next: FugueItem<Value> | undefined,
  ): FugueItem<Value> {
    let successor = next && !next.settled && (target.settled || hangsRightOf(target, next)) ? next : undefined;
    // An item that sorts before the successor anyway becomes its sibling.
    while (successor && item.value!.compareTo(successor.value!) < 0) successor = successor.successor;
    if (successor && !successor.settled) item.successor = successor;
    else if (!target.settled) item.follow(target);
    return target.next === next ? target : this.findPlace(item, target, next);
  }

  /**
   * Returns the item after which the new one belongs: `target`, or one of the concurrently inserted items between it
   * and `next`.
   */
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

/** Whether the next existing item is among the right descendants of the target. */
function hangsRightOf(target: FugueItem<any>, next: FugueItem<any>): boolean {
  for (let child = target.follower; child; child = child.sibling) if (child.order >= next.order) return true;
  return false;
}

/** Compares the item only with its siblings, because the descendants of a sibling stay next to it. */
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
