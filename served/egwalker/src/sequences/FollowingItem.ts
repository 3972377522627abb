import { SequenceItem, type SequenceValue } from "./SequenceItem.ts";

/** An item that may follow another one, behind which it was put. Each knows its followers, chained by `sibling`. */
export class FollowingItem<Value extends SequenceValue = SequenceValue> extends SequenceItem<Value> {
  leader: this | undefined;
  follower: this | undefined;
  sibling: this | undefined;

  follow(leader: this): void {
    this.leader = leader;
    this.sibling = leader.follower;
    leader.follower = this;
  }

  /** Leads all followers of an item that was divided, and alone follows that one. */
  followAsHalf(half: this): void {
    this.follower = half.follower;
    for (let follower = this.follower; follower; follower = follower.sibling) follower.leader = this;
    half.follower = undefined;
    this.follow(half);
  }

  /** Ends what ties it to others, so that it keeps none of them in memory. */
  leave(): void {
    const { leader, sibling } = this;
    if (leader?.follower === this) {
      leader.follower = sibling;
    } else if (leader && !leader.settled) {
      // Nobody asks for the followers of what all replicas know.
      let before = leader.follower;
      while (before && before.sibling !== this) before = before.sibling;
      if (before) before.sibling = sibling;
    }
    this.leader = this.follower = this.sibling = undefined;
  }
}
