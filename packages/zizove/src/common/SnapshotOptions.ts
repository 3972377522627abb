import type { ModelNode } from "./ModelNode.ts";

/** A node as plain data: the members that its class declares, and `_typeName`. */
export type Snapshot = Record<string, any>;

export type DigestMethod = "snapHash" | "snapHashWithRevisions";

export interface SnapshotOptions {
  /** Include members without a value. */
  preserveUndefined?: boolean;
  /** Include data that has no member. True by default. */
  withUnsupported?: boolean;
  /** Include the type names, which `from` needs to read the snapshot. True by default. */
  withTypeName?: boolean;
  /** Include the ids of tree nodes. */
  withId?: boolean;
  /** Also generate ids that haven't been used yet, so that nodes created from the snapshot get the same ids. */
  drawsIds?: boolean;
  /** Include the children of tree nodes. True by default. */
  withChildren?: boolean;
  /** Include the children of tree nodes that are held by members. Like `withChildren` by default. */
  withChildrenInsideProps?: boolean;
  /** Write a node that occurs several times only once, in `_refs`. Needed if nodes refer to each other in a circle. */
  withRefs?: boolean;
  /** Include the digest of each node's own data. */
  withHash?: boolean;
  /** Replace the data of nested nodes with the digest that this method returns. */
  nestedCallMethodName?: DigestMethod;
  /** Write data whose nodes haven't been created yet as it is, without type names. */
  withWaitingData?: boolean;
  /** Write only the ids of headers, footers and comments that members refer to. */
  withCrdtRefs?: boolean;
  /** Members of the node to omit. Doesn't apply to nested nodes, which may have other members with the same names. */
  excludeKeys?: ReadonlySet<string>;
  /**
   * The records written so far, by node, and the records that are referred to. Pass both to several calls to share
   * references between their snapshots.
   */
  refs?: Map<ModelNode, Snapshot>;
  rootRefs?: Snapshot[];
}

const derived = new WeakMap<SnapshotOptions, SnapshotOptions>();

/** Returns the options for nodes that are held by members. */
export function optionsForMembers(options: SnapshotOptions): SnapshotOptions {
  if (!options.excludeKeys && options.withChildrenInsideProps === undefined) return options;
  const withChildren = options.withChildrenInsideProps ?? options.withChildren;
  let forMembers = derived.get(options);
  if (!forMembers) {
    forMembers = { ...options, withChildren, withChildrenInsideProps: undefined, excludeKeys: undefined };
    derived.set(options, forMembers);
  }
  return forMembers;
}

/**
 * Returns the data of the nodes that occur several times, by their numbers, and turns their records into references.
 */
export function extractSharedBodies(rootRefs: readonly Snapshot[]): Snapshot[] {
  return rootRefs.map((record) => {
    const { _ref, ...body } = record;
    for (const key of Object.keys(body)) if (key !== "_typeName") delete record[key];
    return body;
  });
}
