import { isStep, type TreeInstruction, TreeOp } from "@zorvy/document-editor/editing";
import type { EventManager } from "@zorvy/egwalker";
import { opsOf } from "./opsOf.ts";

type Events = EventManager<TreeInstruction, never>;

/** Whether somebody has accepted or rejected what these events propose. That isn't their author's any more. */
export function areSettled(events: Events, proposing: readonly string[]): boolean {
  const proposed = new Set(proposing.flatMap((id) => changedBy(events, id)));
  return events.events.some(
    ({ id, ops = [] }) =>
      ops.some((op) => op[0] === TreeOp.Empty && !isStep(op) && "verdict" in op[1]) &&
      proposing.every((other) => events.isKnownTo(other, id)) &&
      changedBy(events, id).some((node) => proposed.has(node)) &&
      !events.isUndone(id),
  );
}

/** The nodes that an event has put there, or changed. */
function changedBy(events: Events, id: string): unknown[] {
  return opsOf(events, events.get(id)).map((op) => (op[0] === TreeOp.Insert ? op[2]._id : op[1]));
}
