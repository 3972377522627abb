import { type CollectionType, createSequenceItem } from "../sequences/createSequence.ts";
import type { JoinChange } from "./JoinChange.ts";
import type { ReplicaNode } from "./ReplicaNode.ts";
import type { SplitChange } from "./SplitChange.ts";
import { compareEntries, type TextEntry, type TextItem, type TextRank } from "./TextEntry.ts";
import type { TextStart } from "./TextStart.ts";
import { Effect } from "./TreeChange.ts";

/** The position where a text was split. */
export class TextSplit implements TextEntry, TextStart {
  readonly item: TextItem;
  joins?: readonly JoinChange[];
  owner: ReplicaNode | undefined;

  constructor(
    private readonly change: SplitChange,
    readonly rank: TextRank,
    /** The latest join of two texts that is after the split, if the author of the split knew it. */
    readonly before: JoinChange | undefined,
    type: CollectionType | undefined,
  ) {
    this.item = createSequenceItem<TextEntry>(this, type);
  }

  get home(): ReplicaNode {
    return this.change.node;
  }

  get opId(): string {
    return this.change.opId;
  }

  get isPresent(): boolean {
    return this.change.wanted !== Effect.None;
  }

  get exists(): boolean {
    return this.isPresent;
  }

  get settled(): boolean {
    return this.change.isPermanent;
  }

  /** Whether the split is before a join of two texts. New text directly after the split then stays there. */
  isBefore(join: JoinChange): boolean {
    return this.before !== undefined && join.compareTo(this.before) <= 0;
  }

  compareTo(other: TextEntry): number {
    return compareEntries(this, other);
  }
}
