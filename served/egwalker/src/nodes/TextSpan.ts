import type { CounterKey } from "../controls/ControlledValue.ts";
import type { DeltaControl } from "../controls/DeltaControl.ts";
import { IncDecCounter } from "../controls/IncDecCounter.ts";
import { type CollectionType, createSequenceItem } from "../sequences/createSequence.ts";
import type { JoinChange } from "./JoinChange.ts";
import { compareEntries, type TextEntry, type TextItem, TextRank } from "./TextEntry.ts";

/** What the texts of a replica have in common. */
export interface TextOwner {
  readonly collectionType: CollectionType | undefined;
  /** The letters have appeared or disappeared, if only for a while. */
  onSpanChange(span: TextSpan): void;
  /** No event can change whether the letters are there. */
  onSpanStable(span: TextSpan): void;
}

/** What the spans share that were typed as one. */
interface Insertion {
  readonly opId: string;
  readonly rank: TextRank;
  isSettled: boolean;
}

/** Letters that came together. They are divided where something happens to some of them only. */
export class TextSpan extends IncDecCounter implements TextEntry {
  readonly item: TextItem;
  /** The joins of two texts whose authors saw the last of these letters in front of that. */
  joins: readonly JoinChange[] | undefined;

  private constructor(
    readonly owner: TextOwner,
    public text: string,
    private readonly insertion: Insertion,
  ) {
    super();
    this.item = createSequenceItem<TextEntry>(this, owner.collectionType);
  }

  /** Letters that an event types: it still has to increment them. */
  static typed(owner: TextOwner, text: string, opId: string, rank: TextRank): TextSpan {
    return new TextSpan(owner, text, { opId, rank, isSettled: false });
  }

  /** Letters that are there from the start. */
  static stored(owner: TextOwner, text: string, opId: string): TextSpan {
    const span = new TextSpan(owner, text, { opId, rank: TextRank.Letters, isSettled: true });
    span.incCounter = 1;
    return span;
  }

  get rank(): TextRank {
    return this.insertion.rank;
  }

  get opId(): string {
    return this.insertion.opId;
  }

  get settled(): boolean {
    return this.insertion.isSettled;
  }

  get isPresent(): boolean {
    return this.settled || this.meanable;
  }

  compareTo(other: TextEntry): number {
    return compareEntries(this, other);
  }

  /** Keeps the letters in front of the offset, and returns the others. */
  divide(offset: number): TextSpan {
    const rest = this.clone();
    rest.text = this.text.slice(offset);
    this.text = this.text.slice(0, offset);
    this.joins = undefined;
    this.item.sequence!.divide(this.item, rest.item);
    return rest;
  }

  override addDelta(key: CounterKey, delta: number): void {
    super.addDelta(key, delta);
    this.owner.onSpanChange(this);
  }

  override clearControl(control: DeltaControl, isChange: boolean): void {
    // Events become permanent in their order, so the first to do so is the one that typed the letters.
    if (!isChange) this.insertion.isSettled = true;
    super.clearControl(control, isChange);
    if (this.stable) this.owner.onSpanStable(this);
  }

  protected override copy(): this {
    const copy = new TextSpan(this.owner, this.text, this.insertion);
    copy.takeCounters(this);
    copy.joins = this.joins;
    return copy as this;
  }
}
