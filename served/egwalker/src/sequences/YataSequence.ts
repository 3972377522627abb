import { FollowingItem } from "./FollowingItem.ts";
import { Sequence } from "./Sequence.ts";
import type { SequenceValue } from "./SequenceItem.ts";

/** Remembers the two items between which it was put. It follows the first. */
export class YataItem<Value extends SequenceValue = SequenceValue> extends FollowingItem<Value> {
  originRight: this | undefined;
}

/** Keeps no tree: a new item looks for its place among those that were put between its neighbours at the same time. */
export class YataSequence<Value extends SequenceValue = SequenceValue> extends Sequence<Value, YataItem<Value>> {
  protected override place(
    item: YataItem<Value>,
    target: YataItem<Value>,
    next: YataItem<Value> | undefined,
  ): YataItem<Value> {
    item.follow(target);
    const left = orderOf(target);
    // What comes in front of the next one in any case was put into the same place.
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

/** The place of an origin. Between two items that all replicas know, those two count as the ends. */
function orderOf(origin: YataItem<any> | undefined): number {
  return !origin || origin.settled ? -1 : origin.order;
}
