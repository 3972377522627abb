import type { RedBlackTree } from "@zorvy/utils";
import { type CollectionType, createSequence } from "../sequences/createSequence.ts";
import type { JoinChange } from "./JoinChange.ts";
import type { ReplicaNode } from "./ReplicaNode.ts";
import { TextCut } from "./TextCut.ts";
import type { TextItem, TextSequence } from "./TextEntry.ts";
import type { TextStart } from "./TextStart.ts";

/** The start of a text that wasn't cut off from another one. */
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
    this.#cuts = sequence.filter(({ value }) => value instanceof TextCut);
  }

  /** Where the piece begins that an item of this sequence is in. */
  startOf(item: TextItem): TextStart {
    for (const { value } of this.#cuts.iteratePrev(item)) {
      if (value instanceof TextCut && value.item !== item && value.owner) return value;
    }
    return this;
  }

  /** The node that begins at an item or in front of it, if it is one with another node now. */
  halfAt(item: TextItem): ReplicaNode | undefined {
    for (const { value } of this.#cuts.iteratePrev(item)) {
      if (!(value instanceof TextCut)) continue;
      const { home, owner } = value;
      // Not every copy still has what was joined long ago.
      if (home.mergedInto && (home.parent || owner)) return home;
      if (owner) return undefined;
    }
    return this.home?.mergedInto && this.home;
  }
}

export function startOf(item: TextItem): TextStart {
  return (item.sequence!.owner as TextRoot).startOf(item);
}
