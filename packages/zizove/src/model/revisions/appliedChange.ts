import type { ModelNode } from "../../common/ModelNode.ts";
import type { Snapshot } from "../../common/SnapshotOptions.ts";
import type { ChangeRevisionNode } from "./ChangeRevisionNode.ts";
import { arrayPathsIn, revisionableFieldsOf } from "./revisionable.ts";
import { changedValue, type RevisionDiff } from "./revisionDiff.ts";

/** A node whose properties can carry a tracked change. */
type ChangeableNode = ModelNode & { change?: ChangeRevisionNode };

/** The values that a diff sets on a node, as data for a merging `update`: this accepts the change. */
export function changedValues(node: ModelNode, diff: RevisionDiff): Snapshot {
  const values: Snapshot = {};
  for (const [name, field] of revisionableFieldsOf(node.constructor)) {
    if (diff[name] === undefined) continue;
    values[name] = changedValue((node as Snapshot)[name], diff[name], arrayPathsIn(field));
  }
  return values;
}

/** A property as the reader sees it: with the tracked change applied, unless the document is shown as it was before. */
export function valueWithAppliedChange<T extends ChangeableNode, Key extends keyof T & string>(
  node: T,
  name: Key,
): T[Key] {
  const { change } = node;
  if (!change || !node.hasRoot || !node.root.revisions?.appliesChanges) return node[name];
  const { result } = change;
  return name in result ? result[name] : node[name];
}

/** A copy of a node, without its children, as it is once its tracked change is accepted. */
export function cloneWithAppliedChangeRevision<T extends ChangeableNode>(node: T): T {
  const clone = node.clone({ withChildren: false, excludeKeys: new Set(["change"]) });
  return node.change ? clone.update(changedValues(node, node.change.diff), true) : clone;
}
