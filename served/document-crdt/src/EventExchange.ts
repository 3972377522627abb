import { collectInsertedText, type TreeInstruction } from "@zorvy/document-editor/editing";
import { type EditEvent, readEvent } from "@zorvy/egwalker";
import type { IncomingEdit, OfflineDocument, OfflineQueue, Transmission } from "@zorvy/session-client";
import { Destroyable, observable } from "@zorvy/signals";
import type { EventCommandManager } from "./EventCommandManager.ts";

interface Pending {
  /** Once it has one, no more events join. */
  transmissionId: string | null;
  readonly events: unknown[];
}

/** Hands the events of a document to a session's server, and merges those that come from there. */
export class EventExchange extends Destroyable implements OfflineDocument {
  readonly isNumbered = false;
  @observable.ref accessor unconfirmedSize = 0;
  readonly #manager: EventCommandManager;
  /** What the server hasn't confirmed, oldest first. */
  #pending: Pending[] = [];
  /** What the user has done last is no event yet. */
  #isEventOpen = false;

  /** `onChange` is told whenever there is more to send. */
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
   * Begins with a document that shows only what is permanent, and with the events behind that. The server may say how
   * many steps its users can undo.
   */
  begin(criticalFrontier: readonly string[], events: readonly unknown[], undoStackSize?: number): void {
    if (undoStackSize !== undefined) this.#manager.setUndoStackSize(undoStackSize);
    if (criticalFrontier.length) this.#manager.setCriticalFrontier(criticalFrontier);
    if (events.length) this.#manager.receiveEvents(events);
  }

  /** What has to outlive the page, up to the last letter. */
  captureQueue(): OfflineQueue {
    this.#finishEvent();
    return this.#pending.map(({ transmissionId, events }) => [transmissionId, events]);
  }

  /**
   * Takes up what was left by a page that was closed too early. The document has to be the one that it was made for, or
   * a later one.
   */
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
    // A page that was closed before it could note the id finds it again, unless more events have joined: then it is
    // another one.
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

  /** Documents that are edited in another way send lists of instructions. */
  isValidBundle({ bundle }: IncomingEdit): boolean {
    return bundle.every((event) => readEvent(event) !== undefined);
  }

  async receiveBundles(edits: readonly IncomingEdit[], onApplied: () => void): Promise<void> {
    const events = edits.flatMap(({ bundle }) => bundle);
    await this.#manager.receiveEventsInSlices(events);
    // The user's own may have come there by another transmission.
    this.#settle(events);
    onApplied();
  }

  /** The server has these events. */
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

/** The id of a transmission. */
function nameOf(events: readonly unknown[]): string {
  return `${idOf(events[0])} ${idOf(events.at(-1))}`;
}
