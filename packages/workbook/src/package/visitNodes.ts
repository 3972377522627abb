import { isPlainObject, stopCounter, type Task } from "@zorvy/utils";
import type { AnyNode } from "../nodes/NodePlan.ts";

/**
 * Visits all nodes within a node in no particular order, except cells. If `visit` returns `false`, the node's content
 * is skipped.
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
