import { FollowingItem } from "./FollowingItem.ts";
import { Sequence } from "./Sequence.ts";
import type { SequenceValue } from "./SequenceItem.ts";

/** An item that stores the two items between which it was inserted: `leader` and `originRight`. */
export class YataItem<Value extends SequenceValue = SequenceValue> extends FollowingItem<Value> {
  originRight: this | undefined;
}

/**
 * A sequence without a tree: the position of a new item is found among those that were concurrently inserted between
 * its neighbours.
 */
export class YataSequence<Value extends SequenceValue = SequenceValue> extends Sequence<Value, YataItem<Value>> {
  protected override place(
    item: YataItem<Value>,
    target: YataItem<Value>,
    next: YataItem<Value> | undefined,
  ): YataItem<Value> {
    item.follow(target);
    const left = orderOf(target);
    // If the next item was inserted at the same position and sorts after the new one anyway, the new item gets the same
    // right origin.
    let beside = next;
    while (beside && !beside.settled && orderOf(beside.leader) === left && item.value!.compareTo(beside.value!) < 0)
      beside = beside.originRight;
    item.originRight = beside;
    const right = orderOf(beside);
    let previous = target;
    let isHeld = false;
    for (let other = target.next; other && other !== next; other = other.next) {
      const otherLeft = orderOf(other.leader);
      if (otherLeft < left) break;
      if (otherLeft === left) {
        const isBefore = item.value!.compareTo(other.value!) < 0;
        if (isBefore && orderOf(other.originRight) === right) break;
        isHeld = isBefore;
      }
      if (!isHeld) previous = other;
    }
    return previous;
  }

  protected override placeHalf(item: YataItem<Value>, target: YataItem<Value>): void {
    item.originRight = target.originRight;
    item.followAsHalf(target);
  }

  protected override forget(item: YataItem<Value>): void {
    item.leave();
    item.originRight = undefined;
  }
}

/** Returns the order key of an origin. Settled items count as the ends of the sequence. */
function orderOf(origin: YataItem<any> | undefined): number {
  return !origin || origin.settled ? -1 : origin.order;
}
