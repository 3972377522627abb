import type { TreeInstruction } from "@zorvy/document-editor/editing";
import type { EditEvent, EventManager } from "@zorvy/egwalker";
import { changedBy } from "./changedBy.ts";
import { type Overruling, settledIn } from "./RejectedChanges.ts";
import { TableColumns } from "./replica/TableColumns.ts";
import { findUndone } from "./takenByUndo.ts";
import { verdictsIn } from "./verdictsIn.ts";

/** Knows which tracked changes the user has accepted. Where their author undoes them who doesn't know of that, they are gone. */
export class AcceptedChanges {
  /** The events. */
  readonly #accepting = new Set<string>();

  constructor(private readonly events: EventManager<TreeInstruction, never>) {}

  /** Has to be told of each event of the user. */
  note({ id, ops = [] }: EditEvent<TreeInstruction>): void {
    if (settledIn(ops, "accept").length) this.#accepting.add(id);
  }

  /** To be called when others' events have been merged. Returns whether they undo what the user has accepted. */
  findWithdrawn(received: readonly string[]): Overruling | undefined {
    const withdrawn = received.flatMap((id) => this.#withdrawnBy(id).map((own) => [own, id]));
    const isUndone = (id: string) => this.events.get(id) !== undefined && this.events.isUndone(id);
    const overruling = {
      reason: "withdrawn" as const,
      get isSettled() {
        return withdrawn.every((both) => both.some(isUndone));
      },
    };
    return overruling.isSettled ? undefined : overruling;
  }

  #withdrawnBy(id: string): string[] {
    const { events } = this;
    const event = events.get(id);
    const unknown = event?.undoOf === undefined ? [] : [...this.#accepting].filter((own) => !events.isKnownTo(own, id));
    if (!unknown.length) return [];
    const { first } = findUndone(events, event!);
    // What a page takes back to put something right is nobody's change.
    if (TableColumns.isFitting(id) || TableColumns.isFitting(first)) return [];
    // It may have done that again, or undone a verdict.
    if (!events.isUndone(first) || verdictsIn(events.get(first)?.ops).length) return [];
    const changed = new Set(changedBy(events, first));
    return unknown.filter((own) => changedBy(events, own).some((node) => changed.has(node)));
  }
}
