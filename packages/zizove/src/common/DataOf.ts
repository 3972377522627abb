import type { BasedNode } from "./BasedNode.ts";
import type { Collection } from "./Collection.ts";
import type { ModelNode } from "./ModelNode.ts";
import type { ModelTreeNode } from "./ModelTreeNode.ts";
import type { Snapshot } from "./SnapshotOptions.ts";

/**
 * The data that a node can be created or updated with. A member that holds a node accepts either such a node or data
 * for it.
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
