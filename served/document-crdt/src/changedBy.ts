import { type TreeInstruction, TreeOp } from "@zorvy/document-editor/editing";
import type { EventManager } from "@zorvy/egwalker";
import { opsOf } from "./opsOf.ts";

/** The nodes that an event has put there, or changed, or those of the one that it undoes. */
export function changedBy(events: EventManager<TreeInstruction, never>, id: string): unknown[] {
  return opsOf(events, events.get(id)).map((op) => (op[0] === TreeOp.Insert ? op[2]._id : op[1]));
}
