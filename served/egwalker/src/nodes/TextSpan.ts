import type { CounterKey } from "../controls/ControlledValue.ts";
import type { DeltaControl } from "../controls/DeltaControl.ts";
import { IncDecCounter } from "../controls/IncDecCounter.ts";
import { type CollectionType, createSequenceItem } from "../sequences/createSequence.ts";
import type { JoinChange } from "./JoinChange.ts";
import { compareEntries, type TextEntry, type TextItem, TextRank } from "./TextEntry.ts";

/** Common to all texts of a replica. */
export interface TextOwner {
  readonly collectionType: CollectionType | undefined;
  /** Called when characters have appeared or disappeared, even if only temporarily. */
  onSpanChange(span: TextSpan): void;
  /** Called when no event can insert or delete the characters any more. */
  onSpanStable(span: TextSpan): void;
}

/** Shared by all spans that were typed as one. */
interface Insertion {
  readonly opId: string;
  readonly rank: TextRank;
  isSettled: boolean;
}

/** Characters that were inserted together. The span is divided when a change affects only some of them. */
export class TextSpan extends IncDecCounter implements TextEntry {
  readonly item: TextItem;
  /** The joins whose authors saw the last of these characters directly before the second text. */
  joins: readonly JoinChange[] | undefined;

  private constructor(
    readonly owner: TextOwner,
    public text: string,
    private readonly insertion: Insertion,
  ) {
    super();
    this.item = createSequenceItem<TextEntry>(this, owner.collectionType);
  }

  /** Creates characters that an event types. The event still has to increment them. */
  static typed(owner: TextOwner, text: string, opId: string, rank: TextRank): TextSpan {
    return new TextSpan(owner, text, { opId, rank, isSettled: false });
  }

  /** Creates characters of the stored document. */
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

  /** Keeps the characters before `offset`, and returns a span with the others. */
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
    // Events become permanent in their order, so the first one is that which typed the characters.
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
