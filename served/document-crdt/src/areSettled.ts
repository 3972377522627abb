import type { TreeInstruction } from "@zorvy/document-editor/editing";
import type { EventManager } from "@zorvy/egwalker";
import { changedBy } from "./changedBy.ts";
import { verdictsIn } from "./verdictsIn.ts";

type Events = EventManager<TreeInstruction, never>;

/** Whether somebody has accepted or rejected what these events propose. That isn't their author's any more. */
export function areSettled(events: Events, proposing: readonly string[]): boolean {
  const proposed = new Set(proposing.flatMap((id) => changedBy(events, id)));
  return events.events.some(
    ({ id, ops }) =>
      verdictsIn(ops).length > 0 &&
      proposing.every((other) => events.isKnownTo(other, id)) &&
      changedBy(events, id).some((node) => proposed.has(node)) &&
      !events.isUndone(id),
  );
}
