import type { BasedNode } from "./BasedNode.ts";
import type { Collection } from "./Collection.ts";
import type { ModelNode } from "./ModelNode.ts";
import type { ModelTreeNode } from "./ModelTreeNode.ts";
import type { Snapshot } from "./SnapshotOptions.ts";

/**
 * What can be written into a node: values for its members, and for those that hold nodes such a node or data for it.
 */
export type DataOf<Node extends ModelNode> = {
  readonly [Member in Exclude<keyof Node, keyof BasedNode | "children">]?: ValueFor<Node[Member]>;
} & {
  readonly _typeName?: string;
  readonly children?: readonly (ModelTreeNode | Snapshot)[];
  readonly unsupported?: Snapshot;
};

type ValueFor<Value> = Value extends ModelNode
  ? Value | DataOf<Value>
  : Value extends Collection<infer Key extends PropertyKey, infer Entry>
    ? Readonly<Record<Key, ValueFor<Entry>>>
    : Value;
