import { SequenceItem, type SequenceValue } from "./SequenceItem.ts";

/**
 * An item that may follow the one after which it was inserted, its leader. The followers of an item are linked by
 * `sibling`.
 */
export class FollowingItem<Value extends SequenceValue = SequenceValue> extends SequenceItem<Value> {
  leader: this | undefined;
  follower: this | undefined;
  sibling: this | undefined;

  follow(leader: this): void {
    this.leader = leader;
    this.sibling = leader.follower;
    leader.follower = this;
  }

  /**
   * Called for the second half of a divided item: it takes over all followers of the first half, and becomes the only
   * follower of the first half.
   */
  followAsHalf(half: this): void {
    this.follower = half.follower;
    for (let follower = this.follower; follower; follower = follower.sibling) follower.leader = this;
    half.follower = undefined;
    this.follow(half);
  }

  /** Removes all links to other items, so that this one doesn't keep them in memory. */
  leave(): void {
    const { leader, sibling } = this;
    if (leader?.follower === this) {
      leader.follower = sibling;
    } else if (leader && !leader.settled) {
      // The followers of settled items aren't used any more, so they needn't be updated.
      let before = leader.follower;
      while (before && before.sibling !== this) before = before.sibling;
      if (before) before.sibling = sibling;
    }
    this.leader = this.follower = this.sibling = undefined;
  }
}
