import type { Sequence } from "./Sequence.ts";

/** What stands in a sequence. */
export interface SequenceValue {
  /** Whether it is there in the version that the document is in. */
  readonly exists: boolean;
  /** Whether that version knows it. It may have been removed. */
  readonly isPresent: boolean;
  /** Whether every event that may still arrive knows that it was put there: it was loaded, or its event is released. */
  readonly settled: boolean;
  /**
   * The order of values that were put into one place by events that didn't know of each other. It is the same on all
   * replicas, never changes, and is never 0.
   */
  compareTo(other: this): number;
}

/** The place of a value in a sequence. What was removed keeps its item for as long as an event may bring it back. */
export class SequenceItem<Value extends SequenceValue = SequenceValue> {
  sequence: Sequence<Value> | undefined;
  next: this | undefined;
  prev: this | undefined;
  /** Grows along the sequence. The sequence gives it, and changes it at will. */
  order = 0;

  /** Only the root of a sequence has no value. */
  constructor(readonly value: Value | undefined) {}

  get exists(): boolean {
    return this.value === undefined || this.value.exists;
  }

  get isPresent(): boolean {
    return this.value === undefined || this.value.isPresent;
  }

  /** Whether all replicas know it. One that was removed for good counts as known. */
  get settled(): boolean {
    return this.value === undefined || this.sequence === undefined || this.value.settled;
  }

  /** Takes the item out for good, once no event can bring it back. It doesn't matter when each replica does so. */
  remove(): void {
    this.sequence?.remove(this);
  }
}
