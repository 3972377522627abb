import type { CounterKey } from "../controls/ControlledValue.ts";
import type { DeltaControl, Reason } from "../controls/DeltaControl.ts";
import { IncDecCounter } from "../controls/IncDecCounter.ts";
import { type CollectionType, createSequenceItem } from "../sequences/createSequence.ts";
import type { JoinChange } from "./JoinChange.ts";
import { compareEntries, type TextEntry, type TextItem, TextRank } from "./TextEntry.ts";

/** What the texts of a replica have in common. */
export interface TextOwner {
  readonly collectionType: CollectionType | undefined;
  /** The letters have appeared or disappeared, if only for a while. */
  onSpanChange(span: TextSpan): void;
  /** An event that undoes another one has brought the letters back. */
  onSpanReturn(span: TextSpan): void;
  /** No event can change whether the letters are there. */
  onSpanStable(span: TextSpan): void;
}

/** What a text says of its letters. Whoever changes that means only the letters that they know. */
export interface TextMarks {
  /** The proposal that they are a part of, if they are. */
  readonly proposal?: unknown;
  /** What somebody says who proposes to remove them. */
  readonly strike?: unknown;
}

/** Proposes to remove letters. */
export interface Strike extends Reason {
  /** What the text says then. */
  readonly strike: unknown;
}

/** What the spans share that were typed as one. */
interface Insertion {
  readonly opId: string;
  readonly rank: TextRank;
  isSettled: boolean;
  /** What the text said into which they were written. */
  readonly marks: TextMarks;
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
  static typed(owner: TextOwner, text: string, opId: string, rank: TextRank, marks: TextMarks): TextSpan {
    return new TextSpan(owner, text, { opId, rank, isSettled: false, marks });
  }

  /** Letters that are there from the start. */
  static stored(owner: TextOwner, text: string, opId: string, marks: TextMarks): TextSpan {
    const span = new TextSpan(owner, text, { opId, rank: TextRank.Letters, isSettled: true, marks });
    span.incCounter = 1;
    return span;
  }

  get rank(): TextRank {
    return this.insertion.rank;
  }

  get opId(): string {
    return this.insertion.opId;
  }

  /** The proposal that the letters were written into, if somebody can still settle that without knowing them, and nobody has accepted them. */
  get openProposal(): unknown {
    return this.settled || this.acceptCounter ? undefined : this.insertion.marks.proposal;
  }

  /** Whether the letters are a part of no proposal. They may have been gone when the texts around them were joined, which are one. */
  get isUnproposed(): boolean {
    return !this.proposeCounter && this.insertion.marks.proposal === undefined;
  }

  /** Whether nobody proposes to remove these letters who knew them. They may have been gone when somebody proposed that for their text. */
  get isUnstruck(): boolean {
    return this.strikeCounter <= 0 && this.insertion.marks.strike === undefined;
  }

  /** What somebody says who proposes to remove these letters. They may have been gone when others rejected that for their text. */
  get openStrike(): unknown {
    const strikes = this.inEffect("strikeCounter").flatMap(({ reasons }) => reasons as readonly Strike[]);
    return strikes.findLast(({ exists }) => exists)?.strike;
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

  override change(key: CounterKey, delta: number, undoes?: DeltaControl, reasons?: readonly Reason[]): DeltaControl {
    const wasThere = this.exists;
    const control = super.change(key, delta, undoes, reasons);
    if (undoes && this.exists && !wasThere) this.owner.onSpanReturn(this);
    return control;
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
