import type { RedBlackTree } from "@zorvy/utils";
import { type CollectionType, createSequence } from "../sequences/createSequence.ts";
import type { JoinChange } from "./JoinChange.ts";
import type { ReplicaNode } from "./ReplicaNode.ts";
import type { TextItem, TextSequence } from "./TextEntry.ts";
import { TextSplit } from "./TextSplit.ts";
import type { TextStart } from "./TextStart.ts";

/** The start of a text that wasn't split off from another one. */
export class TextRoot implements TextStart {
  readonly item: TextItem;
  joins?: readonly JoinChange[];
  readonly home: ReplicaNode | undefined;
  readonly #cuts: RedBlackTree<TextItem>;

  constructor(
    public owner: ReplicaNode | undefined,
    type: CollectionType | undefined,
  ) {
    const sequence = createSequence(this, type) as unknown as TextSequence;
    this.item = sequence.root;
    this.home = owner;
    this.#cuts = sequence.filter(({ value }) => value instanceof TextSplit);
  }

  /** The start of the piece that contains an item of this sequence. */
  startOf(item: TextItem): TextStart {
    for (const { value } of this.#cuts.iteratePrev(item)) {
      if (value instanceof TextSplit && value.item !== item && value.owner) return value;
    }
    return this;
  }

  /** The node that begins at or before an item, if it is now part of another node. */
  halfAt(item: TextItem): ReplicaNode | undefined {
    for (const { value } of this.#cuts.iteratePrev(item)) {
      if (!(value instanceof TextSplit)) continue;
      const { home, owner } = value;
      // Some replicas have already forgotten nodes that were joined long ago.
      if (home.mergedInto && (home.parent || owner)) return home;
      if (owner) return undefined;
    }
    return this.home?.mergedInto && this.home;
  }
}

export function textStartOf(item: TextItem): TextStart {
  return (item.sequence!.owner as TextRoot).startOf(item);
}
