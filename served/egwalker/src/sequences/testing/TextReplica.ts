import { type CollectionType, createSequence, createSequenceItem } from "../createSequence.ts";
import type { SequenceItem, SequenceValue } from "../SequenceItem.ts";

export interface TextEvent {
  readonly id: number;
  readonly author: number;
  /** All events that the author knew. */
  readonly past: ReadonlySet<TextEvent>;
  readonly index: number;
  readonly inserted: string;
  readonly deleted: number;
  /** What several insert in one place comes in the order of these first. */
  readonly rank?: number;
  /** It fails halfway, and what it has inserted is taken out at once. */
  readonly hasFailed?: boolean;
}

/** A copy of one text, which finds the version of an event by looking at each event of every letter. */
export class TextReplica {
  readonly events = new Set<TextEvent>();
  /** The events in effect, or all. */
  version: ReadonlySet<TextEvent> = this.events;
  /** The events that are behind the critical frontier. */
  settled: ReadonlySet<TextEvent> = new Set();
  readonly #sequence;

  constructor(private readonly type: CollectionType) {
    this.#sequence = createSequence<Span>(this, type);
  }

  /** A replica that knows of the events only what they have left. */
  static load(type: CollectionType, text: string, events: Iterable<TextEvent>): TextReplica {
    const replica = new TextReplica(type);
    for (const event of events) replica.events.add(event);
    replica.settled = new Set(replica.events);
    if (text) replica.#sequence.addAfter(replica.#sequence.root, replica.#item(new Span(replica, text, undefined)));
    return replica;
  }

  get text(): string {
    return [...this.#items()].map((item) => (item.exists ? item.value!.text : "")).join("");
  }

  apply(event: TextEvent): void {
    this.version = event.past;
    let target = this.#sequence.root;
    for (let left = event.index; left > 0; ) {
      target = target.next!;
      if (!target.exists) continue;
      if (left < target.value!.text.length) this.#divide(target, left);
      left -= target.value!.text.length;
    }
    const deleted: SequenceItem<Span>[] = [];
    for (let left = event.deleted, item = target.next; item && left > 0; item = item.next) {
      if (!item.exists) continue;
      if (left < item.value!.text.length) this.#divide(item, left);
      left -= item.value!.text.length;
      deleted.push(item);
    }
    for (const { value } of deleted) value!.deletedBy = [...value!.deletedBy, event];
    this.events.add(event);
    this.version = new Set([...event.past, event]);
    if (event.inserted) {
      const item = this.#item(new Span(this, event.inserted, event));
      let next = target.next;
      while (next && !next.isPresent) next = next.next;
      // Both ways lead to the same place.
      if (next && event.id % 2) this.#sequence.addBefore(next, item);
      else this.#sequence.addAfter(target, item);
      if (event.hasFailed) item.remove();
    }
    this.version = this.events;
  }

  /** Forgets what led to the text of these events. */
  settle(events: ReadonlySet<TextEvent>): void {
    this.settled = events;
    for (const item of this.#items()) if (item.value!.deletedBy.some((event) => events.has(event))) item.remove();
  }

  #divide(item: SequenceItem<Span>, offset: number): void {
    const { value } = item;
    const rest = new Span(this, value!.text.slice(offset), value!.insertedBy, value!.deletedBy);
    value!.text = value!.text.slice(0, offset);
    this.#sequence.divide(item, this.#item(rest));
  }

  #item(span: Span): SequenceItem<Span> {
    return createSequenceItem(span, this.type);
  }

  #items(): SequenceItem<Span>[] {
    const items: SequenceItem<Span>[] = [];
    for (let item = this.#sequence.root.next; item; item = item.next) items.push(item);
    return items;
  }
}

class Span implements SequenceValue {
  constructor(
    private readonly replica: TextReplica,
    public text: string,
    readonly insertedBy: TextEvent | undefined,
    public deletedBy: readonly TextEvent[] = [],
  ) {}

  get isPresent(): boolean {
    return !this.insertedBy || this.replica.version.has(this.insertedBy);
  }

  get exists(): boolean {
    return this.isPresent && !this.deletedBy.some((event) => this.replica.version.has(event));
  }

  get settled(): boolean {
    return !this.insertedBy || this.replica.settled.has(this.insertedBy);
  }

  compareTo({ insertedBy }: Span): number {
    const [mine, others] = [this.insertedBy!, insertedBy!];
    return (
      (mine.rank ?? 0) - (others.rank ?? 0) ||
      mine.past.size - others.past.size ||
      mine.author - others.author ||
      mine.id - others.id
    );
  }
}
