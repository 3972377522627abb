import { measured } from "@zorvy/signals";
import { runToEnd, type Task } from "@zorvy/utils";
import type { Control } from "../controls/Control.ts";
import { UndoPermission } from "../controls/UndoPermission.ts";
import type { EditEvent, Op } from "../events/EditEvent.ts";
import { eventOf, opIdOf } from "../events/eventIds.ts";
import { ApplyError, type ApplyErrorName } from "./ApplyError.ts";

/** The copy of a document that events change. */
export interface Replica<EventOp extends Op = Op, Change extends Op = Op> {
  /** Carries an op out, and returns the controls of all that it did. Throws before it changes anything. */
  apply(op: EventOp, opId: string): readonly Control[];
  /** Is asked before the ops of an event. Returns controls of what that does, which belong to the event. */
  begin?(opId: string, ops: readonly EventOp[]): readonly Control[];
  /**
   * Is asked before the ops of an event. Names other events whose work these do anew. Undoing one that their author knew has its effect only
   * once this event is undone, too.
   */
  findRenewed?(eventId: string, ops: readonly EventOp[]): Iterable<string>;
  /** Is asked once an event has undone another one. Returns controls of what that does, which belong to the event. */
  finishUndo?(opId: string): readonly Control[];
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
  readonly #controls = new Map<string, Set<Control>>();
  /** By events: those that undo them. */
  readonly #undoing = new Map<string, string[]>();
  readonly #permissions = new Map<string, UndoPermission>();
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

  *applyDeferred(event: EditEvent<EventOp>): Task<boolean> {
    const controls = new Set<Control>();
    let step: ApplyErrorName = "UndoError";
    try {
      if (this.#replica.updateDeferred) yield* this.#replica.updateDeferred();
      if (event.undoOf !== undefined) yield* this.#undo(event.undoOf, opIdOf(event.id, 0), controls);
      step = "CRDTError";
      const ops = event.ops ?? [];
      const begun = (ops.length && this.#replica.begin?.(opIdOf(event.id, 0), ops)) || [];
      for (const control of [...begun, ...this.#renew(event.id, ops)]) control.collectToSet(controls);
      for (const [index, op] of ops.entries()) {
        yield;
        for (const control of this.#replica.apply(op, opIdOf(event.id, index))) control.collectToSet(controls);
      }
    } catch (error) {
      this.#report(step, error, event);
      this.#endAll(controls, "discard", "DiscardError");
      return false;
    }
    this.#controls.set(event.id, controls);
    return true;
  }

  /** Lets the events whose work is done anew stay as the author sees them. */
  #renew(eventId: string, ops: readonly EventOp[]): Control[] {
    const renewed = this.#replica.findRenewed?.(eventId, ops) ?? [];
    return Array.from(renewed).flatMap((id) => this.#lastOf(id).map((last) => this.#permissionOf(last).withdraw()));
  }

  /** An event that the author of the next one knows, or in its place what has undone it, or has done it again after that. */
  #lastOf(id: string): string[] {
    if (!this.#controls.has(id) || this.#out.has(id)) return [];
    const undoing = this.#permissionOf(id).exists ? (this.#undoing.get(id) ?? []) : [];
    const last = undoing.flatMap((other) => this.#lastOf(other));
    return last.length ? last : [id];
  }

  #permissionOf(id: string): UndoPermission {
    const permission = this.#permissions.get(id) ?? new UndoPermission();
    this.#permissions.set(id, permission);
    return permission;
  }

  *#undo(eventId: string, opId: string, controls: Set<Control>): Task<void> {
    const undone = this.#controls.get(eventId);
    if (!undone) throw new Error("Undo control not found");
    const reasons = [this.#permissionOf(eventId)];
    for (const control of undone) {
      yield;
      control.undo(reasons)?.collectToSet(controls);
    }
    this.#undoing.set(eventId, [...(this.#undoing.get(eventId) ?? []), eventOf(opId)]);
    if (this.#replica.updateDeferred) yield* this.#replica.updateDeferred();
    for (const control of this.#replica.finishUndo?.(opId) ?? []) control.collectToSet(controls);
  }

  controlsOf(eventId: string): Iterable<Control> {
    return this.#controls.get(eventId) ?? [];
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
    this.#endAll(this.#controls.get(id), "release", "ReleaseError");
    for (const known of [this.#controls, this.#undoing, this.#permissions]) known.delete(id);
  }

  /** What the events since the last commit have changed. Commits. */
  @measured("export")
  export(): Change[] {
    return runToEnd(this.exportDeferred());
  }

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
      for (const control of this.#controls.get(eventId) ?? []) control[move]();
    } catch (error) {
      this.#report(name, error);
    }
  }

  #endAll(controls: Iterable<Control> | undefined, end: "discard" | "release", name: ApplyErrorName): void {
    // A control that ends leaves the set.
    for (const control of [...(controls ?? [])].reverse()) {
      try {
        control[end]();
      } catch (error) {
        this.#report(name, error);
      }
    }
  }

  #report(name: ApplyErrorName, cause: unknown, event?: EditEvent): void {
    this.#onError(new ApplyError(name, cause, event && { current: { event: [summaryOf(event)] } }));
  }
}

/** An event without its ops, which hold the user's text. */
function summaryOf({ id, frontier, undoable, actionName }: EditEvent) {
  return { id, frontier: [...frontier], undoable, actionName };
}
