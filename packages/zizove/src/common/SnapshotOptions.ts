import type { ModelNode } from "./ModelNode.ts";

/** A node as plain data: the members that its class declares, `_typeName` among them. */
export type Snapshot = Record<string, any>;

export type DigestMethod = "snapHash" | "snapHashWithRevisions";

/** What a snapshot contains. */
export interface SnapshotOptions {
  /** Members without a value too. */
  preserveUndefined?: boolean;
  /** Data that the node was given and has no member for; yes unless said otherwise. */
  withUnsupported?: boolean;
  /** The type names, with which `from` can read the snapshot; yes unless said otherwise. */
  withTypeName?: boolean;
  /** The ids of tree nodes. */
  withId?: boolean;
  /** Also those that nobody has asked for yet: whoever reads the snapshot gets nodes with the very same ids. */
  drawsIds?: boolean;
  /** The children of tree nodes; yes unless said otherwise. */
  withChildren?: boolean;
  /** The children of tree nodes that are held by members; as `withChildren` unless said otherwise. */
  withChildrenInsideProps?: boolean;
  /** Write a node that occurs several times once, under `_refs`. Needed where nodes refer to each other in a circle. */
  withRefs?: boolean;
  /** The digest of each node's own data. */
  withHash?: boolean;
  /** Write the digests of the nodes within this one, which this method returns, in place of their data. */
  nestedCallMethodName?: DigestMethod;
  /** Data of which no node has been made yet goes into the snapshot as it was given, without the names of types. */
  withWaitingData?: boolean;
  /** Write headers, footers and comments that members refer to by id only. */
  withCrdtRefs?: boolean;
  /**
   * Members of the node itself to leave out. The nodes within it keep theirs of the same names, which would be lost.
   */
  excludeKeys?: ReadonlySet<string>;
  /** The records written so far, by node, and those that occur again: give both to make several snapshots as one. */
  refs?: Map<ModelNode, Snapshot>;
  rootRefs?: Snapshot[];
}

const derived = new WeakMap<SnapshotOptions, SnapshotOptions>();

/** The options for the nodes that members hold. */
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
 * Moves the bodies of nodes that occur several times into a list of their own, by their numbers, and leaves references
 * where they stood.
 */
export function extractSharedBodies(rootRefs: readonly Snapshot[]): Snapshot[] {
  return rootRefs.map((record) => {
    const { _ref, ...body } = record;
    for (const key of Object.keys(body)) if (key !== "_typeName") delete record[key];
    return body;
  });
}
