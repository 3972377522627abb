import { isPlainObject, stopCounter, type Task } from "@zorvy/utils";
import type { AnyNode } from "../nodes/NodePlan.ts";

/**
 * Visits all nodes in a node, in no order, but not the cells. Where the visitor returns false, it doesn't go inside.
 */
export function* visitNodes(root: object, visit: (node: AnyNode) => boolean): Task<void> {
  const counter = stopCounter(5000);
  const pending: unknown[] = [root];
  while (pending.length) {
    const value = pending.pop();
    if (Array.isArray(value) || (isPlainObject(value) && visit(value))) {
      for (const held of Object.values(value)) if (typeof held === "object") pending.push(held);
    }
    if (counter.incStopCounter()) yield;
  }
}
