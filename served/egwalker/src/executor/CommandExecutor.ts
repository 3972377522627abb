import { measured } from "@zorvy/signals";
import { runToEnd, type Task } from "@zorvy/utils";
import type { Control } from "../controls/Control.ts";
import type { EditEvent, Op } from "../events/EditEvent.ts";
import { opIdOf } from "../events/eventIds.ts";
import { prettyEvents } from "../events/pretty.ts";
import { ApplyError, type ApplyErrorName } from "./ApplyError.ts";

/** The copy of a document that events change. */
export interface Replica<EventOp extends Op = Op, Change extends Op = Op> {
  /** Carries an op out, and returns the controls of all that it did. Throws before it changes anything. */
  apply(op: EventOp, opId: string): readonly Control[];
  /** Is asked before the ops of an event. Returns controls of what that does, which belong to the event. */
  begin?(opId: string, ops: readonly EventOp[]): readonly Control[];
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

/**
 * Carries events out on a replica, and keeps their controls, by which they are taken out, put back, undone or made
 * permanent.
 */
export class CommandExecutor<EventOp extends Op = Op, Change extends Op = Op> {
  readonly #replica: Replica<EventOp, Change>;
  readonly #onError: (error: ApplyError) => void;
  /** By events. */
  readonly #controls = new Map<string, Set<Control>>();

  constructor({ replica, onError }: CommandExecutorOptions<EventOp, Change>) {
    this.#replica = replica;
    this.#onError = onError;
  }

  /**
   * Whether the event was carried out. One that fails is reported, and leaves nothing behind. One that undoes an
   * unknown event still does what else it says.
   */
  @measured("crdt-apply")
  apply(event: EditEvent<EventOp>): boolean {
    return runToEnd(this.applyDeferred(event));
  }

  @measured("crdt-apply-deferred")
  *applyDeferred(event: EditEvent<EventOp>): Task<boolean> {
    const controls = new Set<Control>();
    const collect = (made: Iterable<Control>) => {
      for (const control of made) control.collectToSet(controls);
    };
    let step: ApplyErrorName = "UndoError";
    try {
      if (this.#replica.updateDeferred) yield* this.#replica.updateDeferred();
      const { undoOf, ops = [] } = event;
      if (undoOf !== undefined && this.#controls.has(undoOf)) yield* this.#undo(undoOf, controls);
      else if (undoOf !== undefined) {
        this.#report(step, "Undo control not found", event);
        if (!ops.length) return false;
      }
      step = "CRDTError";
      if (ops.length) collect(this.#replica.begin?.(opIdOf(event.id, 0), ops) ?? []);
      for (const [index, op] of ops.entries()) {
        yield;
        collect(this.#replica.apply(op, opIdOf(event.id, index)));
      }
    } catch (error) {
      this.#report(step, error, event);
      this.#discard(controls);
      return false;
    }
    this.#controls.set(event.id, controls);
    return true;
  }

  *#undo(eventId: string, controls: Set<Control>): Task<void> {
    for (const control of this.#controls.get(eventId)!) {
      yield;
      control.undo()?.collectToSet(controls);
    }
  }

  @measured("crdt-retreat")
  retreat({ id }: EditEvent): void {
    this.#moveAll(id, "retreat", "RetreatError");
  }

  @measured("crdt-advance")
  advance({ id }: EditEvent): void {
    this.#moveAll(id, "advance", "AdvanceError");
  }

  /** Makes an event permanent. It can't be undone any more. */
  @measured("crdt-release")
  release({ id }: EditEvent): void {
    this.#endAll(this.#controls.get(id) ?? [], "release", "ReleaseError");
    this.#controls.delete(id);
  }

  /** Takes back what there is of an event that has failed. */
  @measured("crdt-discard")
  #discard(controls: Iterable<Control>): void {
    this.#endAll(controls, "discard", "DiscardError");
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
      for (const control of this.#controls.get(eventId) ?? []) control[move]();
    } catch (error) {
      this.#report(name, error);
    }
  }

  #endAll(controls: Iterable<Control>, end: "discard" | "release", name: ApplyErrorName): void {
    // A control that ends leaves its set.
    for (const control of [...controls].reverse()) {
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
