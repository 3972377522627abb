import { FugueArraySequence } from "./FugueArraySequence.ts";
import { FugueItem, FugueSequence } from "./FugueSequence.ts";
import type { Sequence } from "./Sequence.ts";
import type { SequenceItem, SequenceValue } from "./SequenceItem.ts";
import { YataItem, YataSequence } from "./YataSequence.ts";

/**
 * The algorithm that orders items which were concurrently inserted at the same position. Must be the same on all
 * replicas of a document.
 */
export type CollectionType = "fugue-tree" | "fugue-array" | "yata";

/** Creates an item for a sequence of this type. */
export function createSequenceItem<Value extends SequenceValue>(
  value: Value | undefined,
  type?: CollectionType,
): SequenceItem<Value> {
  return type === "yata" ? new YataItem(value) : new FugueItem(value);
}

export function createSequence<Value extends SequenceValue>(owner: unknown, type?: CollectionType): Sequence<Value> {
  const root = createSequenceItem<Value>(undefined, type);
  const Fugue = type === "fugue-array" ? FugueArraySequence : FugueSequence;
  const sequence =
    type === "yata" ? new YataSequence(owner, root as YataItem<Value>) : new Fugue(owner, root as FugueItem<Value>);
  return sequence as unknown as Sequence<Value>;
}
