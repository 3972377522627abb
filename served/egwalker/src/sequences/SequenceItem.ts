import type { Sequence } from "./Sequence.ts";

/** A value in a sequence. */
export interface SequenceValue {
  /** Whether the value exists in the current version of the document. */
  readonly exists: boolean;
  /** Whether the current version knows the value, even if it was deleted. */
  readonly isPresent: boolean;
  /**
   * Whether the author of every event that may still arrive knows the insertion: the value was loaded, or its event is
   * released.
   */
  readonly settled: boolean;
  /**
   * Compares values that were concurrently inserted at the same position. The result is the same on all replicas, never
   * changes, and is never 0.
   */
  compareTo(other: this): number;
}

/** The position of a value in a sequence. A deleted value keeps its item as long as an event may restore it. */
export class SequenceItem<Value extends SequenceValue = SequenceValue> {
  sequence: Sequence<Value> | undefined;
  next: this | undefined;
  prev: this | undefined;
  /**
   * The order key, which increases along the sequence. Assigned by the sequence, which may change it at any time.
   */
  order = 0;

  /** Only the root of a sequence has no value. */
  constructor(readonly value: Value | undefined) {}

  get exists(): boolean {
    return this.value === undefined || this.value.exists;
  }

  get isPresent(): boolean {
    return this.value === undefined || this.value.isPresent;
  }

  /** Whether all replicas have received the item. Also true for a removed item. */
  get settled(): boolean {
    return this.value === undefined || this.sequence === undefined || this.value.settled;
  }

  /** Removes the item permanently, once no event can restore it. Replicas may do this at different times. */
  remove(): void {
    this.sequence?.remove(this);
  }
}
