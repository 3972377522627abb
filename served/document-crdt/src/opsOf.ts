import type { TreeInstruction } from "@zorvy/document-editor/editing";
import type { EditEvent, EventManager } from "@zorvy/egwalker";

/** Returns what an event does, or what it undoes. */
export function opsOf(
  events: EventManager<TreeInstruction, never>,
  event: EditEvent<TreeInstruction> | undefined,
): readonly TreeInstruction[] {
  const { undoOf, ops = [] } = event ?? {};
  return undoOf === undefined ? ops : opsOf(events, events.get(undoOf));
}
