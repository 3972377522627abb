import { isStep, type TreeInstruction, TreeOp } from "@zorvy/document-editor/editing";
import type { Control, EventManager } from "@zorvy/egwalker";
import { opsOf } from "./opsOf.ts";

/** Returns what an event has done with words. Nothing where it brings fields up to date: what these show is nobody's words. */
export function controlsOfWords(events: EventManager<TreeInstruction, never>, id: string): Iterable<Control> {
  return opsOf(events, events.get(id)).some(isUpdating) ? [] : events.controlsOf(id);
}

function isUpdating(instruction: TreeInstruction): boolean {
  return instruction[0] === TreeOp.Empty && !isStep(instruction) && "updated" in instruction[1];
}
