import { measured } from "@zorvy/signals";
import { runToEnd, type Task } from "@zorvy/utils";
import type { Control } from "../controls/Control.ts";
import type { EditEvent, Op } from "../events/EditEvent.ts";
import { opIdOf } from "../events/eventIds.ts";
import { prettyEvents } from "../events/pretty.ts";
import { ApplyError, type ApplyErrorName } from "./ApplyError.ts";

/** The copy of a document to which events are applied. */
export interface Replica<EventOp extends Op = Op, Change extends Op = Op> {
  /** Applies an op, and returns the controls of all its effects. Throws before it changes anything. */
  apply(op: EventOp, opId: string): readonly Control[];
  /** Called before the ops of an event. Returns the controls of its own effects, which belong to the event. */
  begin?(opId: string, ops: readonly EventOp[]): readonly Control[];
  /** Does the remaining work after events were retreated or advanced, as far as it could be deferred. */
  updateDeferred?(): Task<void>;
  /** The changes since the last commit. */
  changes(): Iterable<Change>;
  commitDeferred(): Task<void>;
}

export interface CommandExecutorOptions<EventOp extends Op, Change extends Op> {
  readonly replica: Replica<EventOp, Change>;
  readonly onError: (error: ApplyError) => void;
}

/** Applies events to a replica, and keeps their controls to retreat, advance, undo or release them. */
export class CommandExecutor<EventOp extends Op = Op, Change extends Op = Op> {
  readonly #replica: Replica<EventOp, Change>;
  readonly #onError: (error: ApplyError) => void;
  /** The controls of each event, by its id. */
  readonly #controls = new Map<string, Set<Control>>();

  constructor({ replica, onError }: CommandExecutorOptions<EventOp, Change>) {
    this.#replica = replica;
    this.#onError = onError;
  }

  /**
   * Applies an event, and returns whether that succeeded. A failed event is reported and has no effect. An event that
   * undoes an unknown one is still applied if it has ops of its own.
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

  /** Makes an event permanent, so that it can't be undone any more. */
  @measured("crdt-release")
  release({ id }: EditEvent): void {
    this.#endAll(this.#controls.get(id) ?? [], "release", "ReleaseError");
    this.#controls.delete(id);
  }

  /** Reverts the effects of a failed event. */
  @measured("crdt-discard")
  #discard(controls: Iterable<Control>): void {
    this.#endAll(controls, "discard", "DiscardError");
  }

  /** Returns the changes since the last commit, and commits. */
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
    // Copied, because a control removes itself from the set when it ends.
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
