import { isStep, type TreeInstruction, TreeOp } from "@zorvy/document-editor/editing";
import type { Control, EventManager } from "@zorvy/egwalker";
import { opsOf } from "./opsOf.ts";

type Events = EventManager<TreeInstruction, never>;

/** Returns what an event has done with words. Nothing where it brings fields up to date: what these show is nobody's words. */
export function controlsOfWords(events: Events, id: string): Iterable<Control> {
  return isUpdatingFields(events, id) ? [] : events.controlsOf(id);
}

/** Whether an event brings fields up to date, or undoes that. */
function isUpdatingFields(events: Events, id: string): boolean {
  return saysOfItself(events, id, "updated");
}

/** Whether an event has cut out what it deletes. */
export function isCuttingOut(events: Events, id: string): boolean {
  return saysOfItself(events, id, "cut");
}

function saysOfItself(events: Events, id: string, what: string): boolean {
  return opsOf(events, events.get(id)).some((op) => op[0] === TreeOp.Empty && !isStep(op) && what in op[1]);
}
