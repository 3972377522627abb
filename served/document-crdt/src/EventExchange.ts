import { collectInsertedText, type TreeInstruction } from "@zorvy/document-editor/editing";
import { type EditEvent, readEvent } from "@zorvy/egwalker";
import type { IncomingEdit, OfflineDocument, OfflineQueue, Transmission } from "@zorvy/session-client";
import { Destroyable, observable } from "@zorvy/signals";
import type { EventCommandManager } from "./EventCommandManager.ts";

interface Pending {
  /** Once the id is set, no more events are added. */
  transmissionId: string | null;
  readonly events: unknown[];
}

/** Sends the events of a document to the server of a session, and merges received ones. */
export class EventExchange extends Destroyable implements OfflineDocument {
  readonly isNumbered = false;
  @observable.ref accessor unconfirmedSize = 0;
  readonly #manager: EventCommandManager;
  /** Unconfirmed events, oldest first. */
  #pending: Pending[] = [];
  /** Whether the last changes aren't an event yet. */
  #isEventOpen = false;

  /** `onChange` is called when there is more to send. */
  constructor(manager: EventCommandManager, onChange: () => void) {
    super();
    this.#manager = manager;
    this.runInDestroyScope(() => {
      manager.onEvent((event) => {
        this.#add(event);
        onChange();
      });
      manager.emitter.subscribe("afterModelChange", ({ origin }) => {
        if (origin !== "local") return;
        this.#isEventOpen = true;
        this.#count();
        onChange();
      });
    });
  }

  get isIncomplete(): boolean {
    return this.#manager.hasPendingEvents;
  }

  /**
   * Starts with a document that shows only permanent events, and the later events. The server may limit the number of
   * undo steps.
   */
  begin(criticalFrontier: readonly string[], events: readonly unknown[], undoStackSize?: number): void {
    if (undoStackSize !== undefined) this.#manager.setUndoStackSize(undoStackSize);
    if (criticalFrontier.length) this.#manager.setCriticalFrontier(criticalFrontier);
    if (events.length) this.#manager.receiveEvents(events);
  }

  /** Returns all unconfirmed events, to be stored before the page is closed. */
  captureQueue(): OfflineQueue {
    this.#finishEvent();
    return this.#pending.map(({ transmissionId, events }) => [transmissionId, events]);
  }

  /** Restores the unconfirmed events of a closed page. The document must be the same or a later version. */
  restore(queue: OfflineQueue): void {
    this.#pending.unshift(...queue.map(([transmissionId, events]) => ({ transmissionId, events: [...events] })));
    this.#count();
    this.#manager.receiveEvents(queue.flatMap(([, events]) => events));
  }

  textOf(queue: OfflineQueue): string {
    const events = queue.flatMap(([, events]) => events) as Partial<EditEvent<TreeInstruction>>[];
    return collectInsertedText(events.flatMap(({ ops = [] }) => ops));
  }

  takeTransmission(): Transmission | undefined {
    if (!this.#pending[0]?.transmissionId) this.#finishEvent();
    const [next] = this.#pending;
    if (!next) return undefined;
    // Derived from the events: a page that was closed before it stored the id gets the same id again, unless events
    // were added.
    next.transmissionId ??= nameOf(next.events);
    return { transmissionId: next.transmissionId, bundle: next.events };
  }

  takeEverything(): Transmission | undefined {
    this.#finishEvent();
    const bundle = this.#pending.flatMap(({ events }) => events);
    return this.#pending.length > 1 ? { transmissionId: nameOf(bundle), bundle } : undefined;
  }

  isUnconfirmed(transmissionId: string): boolean {
    return this.#pending.some((pending) => pending.transmissionId === transmissionId);
  }

  confirm(transmissionId: string): void {
    this.#settle(this.#pending.find((pending) => pending.transmissionId === transmissionId)?.events ?? []);
  }

  /** Documents with a command history send lists of instructions instead. */
  isValidBundle({ bundle }: IncomingEdit): boolean {
    return bundle.every((event) => readEvent(event) !== undefined);
  }

  async receiveBundles(edits: readonly IncomingEdit[], onApplied: () => void): Promise<void> {
    const events = edits.flatMap(({ bundle }) => bundle);
    await this.#manager.receiveEventsInSlices(events);
    // May include own events from another transmission.
    this.#settle(events);
    onApplied();
  }

  /** Removes events that the server has stored. */
  #settle(stored: readonly unknown[]): void {
    const ids = new Set(stored.map(idOf));
    const isStored = (event: unknown) => ids.has(idOf(event));
    this.#pending = this.#pending
      .map((pending) => ({ ...pending, events: pending.events.filter((event) => !isStored(event)) }))
      .filter(({ events }) => events.length > 0);
    this.#count();
  }

  #add(event: EditEvent): void {
    const last = this.#pending.at(-1);
    if (last && !last.transmissionId) last.events.push(event);
    else this.#pending.push({ transmissionId: null, events: [event] });
    this.#isEventOpen = false;
    this.#count();
  }

  #finishEvent(): void {
    this.#manager.finishEvent();
    this.#isEventOpen = false;
    this.#count();
  }

  #count(): void {
    const events = this.#pending.reduce((sum, pending) => sum + pending.events.length, 0);
    this.unconfirmedSize = events + Number(this.#isEventOpen);
  }
}

const idOf = (event: unknown) => (event as EditEvent).id;

/** Returns the id for a transmission. */
function nameOf(events: readonly unknown[]): string {
  return `${idOf(events[0])} ${idOf(events.at(-1))}`;
}
