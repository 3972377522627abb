import { measured } from "@zorvy/signals";
import { runToEnd, type Task } from "@zorvy/utils";
import type { Control } from "../controls/Control.ts";
import type { EditEvent, Op } from "../events/EditEvent.ts";
import { opIdOf } from "../events/eventIds.ts";
import { prettyEvents } from "../events/pretty.ts";
import { ApplyError, type ApplyErrorName } from "./ApplyError.ts";
import { EventPart } from "./EventPart.ts";

/** The copy of a document that events change. */
export interface Replica<EventOp extends Op = Op, Change extends Op = Op> {
  /** Carries an op out, and returns the controls of all that it did. Throws before it changes anything. */
  apply(op: EventOp, opId: string): readonly Control[];
  /** Is asked before the ops of an event. Returns controls of what that does, which belong to the event. */
  begin?(opId: string, ops: readonly EventOp[]): readonly Control[];
  /**
   * Is asked before the ops of an event. Names what these do anew, by the index of the op with which that begins. Undoing what others have done to
   * the same, if the author knew it, has its effect only once this is undone, too.
   */
  findRenewals?(ops: readonly EventOp[]): ReadonlyMap<number, string>;
  /** Whether an event takes back for good what it undoes, though others have agreed to that. */
  isOverruling?(opId: string): boolean;
  /** Is asked once an event has undone another one. Returns controls of what that does, which belong to the event. */
  finishUndo?(opId: string, undone: string): readonly Control[];
  /** Does what is left to do after events were taken out of effect or put back, as far as that can wait. */
  updateDeferred?(): Task<void>;
  /** What has changed since the last commit. */
  changes(): Iterable<Change>;
  commitDeferred(): Task<void>;
}

export interface CommandExecutorOptions<EventOp extends Op, Change extends Op> {
  readonly replica: Replica<EventOp, Change>;
  readonly onError: (error: ApplyError) => void;
}

/** Carries events out on a replica, and keeps their controls, by which they are taken out, put back, undone or made permanent. */
export class CommandExecutor<EventOp extends Op = Op, Change extends Op = Op> {
  readonly #replica: Replica<EventOp, Change>;
  readonly #onError: (error: ApplyError) => void;
  /** By events. The first part is what can't be done anew. */
  readonly #parts = new Map<string, readonly EventPart[]>();
  /** By what events have done anew: the parts that did so. */
  readonly #renewals = new Map<string, readonly EventPart[]>();
  /** The events that are out of effect, as the author of the next one doesn't know them. */
  readonly #out = new Set<string>();

  constructor({ replica, onError }: CommandExecutorOptions<EventOp, Change>) {
    this.#replica = replica;
    this.#onError = onError;
  }

  /** Whether the event was carried out. One that fails is reported, and leaves nothing behind. */
  @measured("crdt-apply")
  apply(event: EditEvent<EventOp>): boolean {
    return runToEnd(this.applyDeferred(event));
  }

  @measured("crdt-apply-deferred")
  *applyDeferred(event: EditEvent<EventOp>): Task<boolean> {
    const parts = [new EventPart(event.id)];
    let step: ApplyErrorName = "UndoError";
    try {
      if (this.#replica.updateDeferred) yield* this.#replica.updateDeferred();
      if (event.undoOf !== undefined) yield* this.#undo(event.undoOf, parts);
      step = "CRDTError";
      const ops = event.ops ?? [];
      let [part] = parts as [EventPart];
      part.add((ops.length && this.#replica.begin?.(opIdOf(event.id, 0), ops)) || []);
      const renewals = this.#replica.findRenewals?.(ops);
      for (const [index, op] of ops.entries()) {
        yield;
        const renewed = renewals?.get(index);
        if (renewed !== undefined) part = this.#renew(renewed, parts);
        part.add(this.#replica.apply(op, opIdOf(event.id, index)));
      }
    } catch (error) {
      this.#report(step, error, event);
      this.#discard(parts);
      return false;
    }
    this.#parts.set(event.id, parts);
    return true;
  }

  /** Returns the part of an event that does something anew. What others have done to the same stays as the author sees it. */
  #renew(renewed: string, parts: EventPart[]): EventPart {
    const known = this.#renewals.get(renewed) ?? [];
    const begun = parts.find((part) => known.includes(part));
    if (begun) return begun;
    const part = new EventPart(parts[0]!.event);
    const others = known.filter(({ event }) => this.#parts.has(event));
    part.add(others.flatMap((other) => this.#lastOf(other).map(({ permission }) => permission.withdraw())));
    this.#renewals.set(renewed, [...others, part]);
    parts.push(part);
    return part;
  }

  /** What the author of the next event knows of a part, or in its place what has undone it, or has done it again after that. */
  #lastOf(part: EventPart): EventPart[] {
    if (!this.#parts.has(part.event) || this.#out.has(part.event)) return [];
    const undoing = part.permission.exists ? part.undoneBy : [];
    const last = undoing.flatMap((other) => this.#lastOf(other));
    return last.length ? last : [part];
  }

  *#undo(eventId: string, parts: EventPart[]): Task<void> {
    const undone = this.#parts.get(eventId);
    if (!undone) throw new Error("Undo control not found");
    const [{ event }] = parts as [EventPart];
    const isOverruling = this.#replica.isOverruling?.(opIdOf(event, 0));
    for (const [index, { controls, permission, undoneBy }] of undone.entries()) {
      const part = (parts[index] ??= new EventPart(event));
      const reasons = [permission];
      for (const control of controls) {
        yield;
        control.undo(reasons, isOverruling)?.collectToSet(part.controls);
      }
      undoneBy.push(part);
    }
    if (this.#replica.updateDeferred) yield* this.#replica.updateDeferred();
    parts[0]!.add(this.#replica.finishUndo?.(opIdOf(event, 0), opIdOf(eventId, 0)) ?? []);
  }

  *controlsOf(eventId: string): Iterable<Control> {
    for (const { controls } of this.#parts.get(eventId) ?? []) yield* controls;
  }

  @measured("crdt-retreat")
  retreat({ id }: EditEvent): void {
    this.#out.add(id);
    this.#moveAll(id, "retreat", "RetreatError");
  }

  @measured("crdt-advance")
  advance({ id }: EditEvent): void {
    this.#out.delete(id);
    this.#moveAll(id, "advance", "AdvanceError");
  }

  /** Makes an event permanent. It can't be undone any more. */
  @measured("crdt-release")
  release({ id }: EditEvent): void {
    this.#endAll(this.#parts.get(id) ?? [], "release", "ReleaseError");
    this.#parts.delete(id);
  }

  /** Takes back what there is of an event that has failed. */
  @measured("crdt-discard")
  #discard(parts: readonly EventPart[]): void {
    this.#endAll(parts, "discard", "DiscardError");
  }

  /** What the events since the last commit have changed. Commits. */
  @measured("export")
  export(): Change[] {
    return runToEnd(this.exportDeferred());
  }

  @measured("export-deferred")
  *exportDeferred(): Task<Change[]> {
    const changes: Change[] = [];
    try {
      if (this.#replica.updateDeferred) yield* this.#replica.updateDeferred();
      yield* this.#collect(changes);
    } catch (error) {
      this.#report("ModelError", error);
    }
    yield* this.commitDeferred();
    return changes;
  }

  *#collect(changes: Change[]): Task<void> {
    for (const change of this.#replica.changes()) {
      changes.push(change);
      yield;
    }
  }

  commit(): void {
    runToEnd(this.commitDeferred());
  }

  *commitDeferred(): Task<void> {
    try {
      yield* this.#replica.commitDeferred();
    } catch (error) {
      this.#report("CommitError", error);
    }
  }

  #moveAll(eventId: string, move: "retreat" | "advance", name: ApplyErrorName): void {
    try {
      for (const control of this.controlsOf(eventId)) control[move]();
    } catch (error) {
      this.#report(name, error);
    }
  }

  #endAll(parts: readonly EventPart[], end: "discard" | "release", name: ApplyErrorName): void {
    // A control that ends leaves its set.
    for (const control of parts.flatMap(({ controls }) => [...controls]).reverse()) {
      try {
        control[end]();
      } catch (error) {
        this.#report(name, error);
      }
    }
  }

  #report(name: ApplyErrorName, cause: unknown, event?: EditEvent): void {
    this.#onError(new ApplyError(name, cause, event && { current: { event: prettyEvents([event]) } }));
  }
}
