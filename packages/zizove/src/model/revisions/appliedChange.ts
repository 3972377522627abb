import type { ModelNode } from "../../common/ModelNode.ts";
import type { Snapshot } from "../../common/SnapshotOptions.ts";
import type { ChangeRevisionNode } from "./ChangeRevisionNode.ts";
import { arrayPathsIn, revisionableFieldsOf } from "./revisionable.ts";
import { applyDiffEntry, type RevisionDiff } from "./revisionDiff.ts";

/** A node with properties whose changes can be tracked. */
type ChangeableNode = ModelNode & { change?: ChangeRevisionNode };

/** Returns the values that a diff changes in a node. Passing them to `update` with `merge` accepts the change. */
export function valuesChangedByDiff(node: ModelNode, diff: RevisionDiff): Snapshot {
  const values: Snapshot = {};
  for (const [name, field] of revisionableFieldsOf(node.constructor)) {
    if (diff[name] === undefined) continue;
    values[name] = applyDiffEntry((node as Snapshot)[name], diff[name], arrayPathsIn(field));
  }
  return values;
}

/**
 * Returns a property as it is displayed: with the revision applied, unless the original document is displayed.
 */
export function valueWithAppliedChange<T extends ChangeableNode, Key extends keyof T & string>(
  node: T,
  name: Key,
): T[Key] {
  const { change } = node;
  if (!change || !node.hasRoot || !node.root.revisions?.appliesChanges) return node[name];
  const { result } = change;
  return name in result ? result[name] : node[name];
}

/** Returns a copy of a node without its children, as if its revision were accepted. */
export function cloneWithAppliedChangeRevision<T extends ChangeableNode>(node: T): T {
  const clone = node.clone({ withChildren: false, excludeKeys: new Set(["change"]) });
  return node.change ? clone.update(valuesChangedByDiff(node, node.change.diff), true) : clone;
}
