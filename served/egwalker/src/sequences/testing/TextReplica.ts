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
  /** Texts that are inserted at the same position are sorted by this first. */
  readonly rank?: number;
  /** Whether the event fails halfway, so that its text is removed at once. */
  readonly hasFailed?: boolean;
}

/**
 * A replica of a single text. Determines the version of an event in the simplest way, by comparing sets of events for
 * every letter.
 */
export class TextReplica {
  readonly events = new Set<TextEvent>();
  /** The events in effect. All events by default. */
  version: ReadonlySet<TextEvent> = this.events;
  /** The events up to the critical frontier. */
  settled: ReadonlySet<TextEvent> = new Set();
  readonly #sequence;

  constructor(private readonly type: CollectionType) {
    this.#sequence = createSequence<Span>(this, type);
  }

  /** Creates a replica from the text that events have resulted in, without their history. */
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
      // Both calls must insert at the same position.
      if (next && event.id % 2) this.#sequence.addBefore(next, item);
      else this.#sequence.addAfter(target, item);
      if (event.hasFailed) item.remove();
    }
    this.version = this.events;
  }

  /** Makes events permanent, and removes the text that they have deleted. */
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
