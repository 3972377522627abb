import { FugueArraySequence } from "./FugueArraySequence.ts";
import { FugueItem, FugueSequence } from "./FugueSequence.ts";
import type { Sequence } from "./Sequence.ts";
import type { SequenceItem, SequenceValue } from "./SequenceItem.ts";
import { YataItem, YataSequence } from "./YataSequence.ts";

/**
 * The rule by which items are ordered that were put into one place at the same time. All replicas of a document need
 * the same.
 */
export type CollectionType = "fugue-tree" | "fugue-array" | "yata";

/** Makes an item for the sequences of that type. */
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
