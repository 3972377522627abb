import * as v from "valibot";

const snapshotMetadata = v.looseObject({
  /** The latest version that all replicas have. The snapshot has the document in this version. */
  criticalFrontier: v.array(v.string()),
  /** The later bundles that existed when the snapshot was made, in order. */
  requiredBundleIds: v.array(v.number()),
  /** Whether the file has content that users would expect to edit, but can't. */
  hasUnsupportedNodes: v.fallback(v.optional(v.boolean()), undefined),
  /** The maximum number of steps that a user can undo. An invalid value is ignored. */
  undoStackSize: v.fallback(v.optional(v.pipe(v.number(), v.integer(), v.minValue(1))), undefined),
});
export type SnapshotMetadata = v.InferOutput<typeof snapshotMetadata>;

/**
 * Reads the metadata that is needed to continue from a snapshot. Returns `undefined` if it is malformed or missing:
 * documents with a command history have none.
 */
export function readSnapshotMetadata(content: unknown): SnapshotMetadata | undefined {
  const { success, output } = v.safeParse(snapshotMetadata, content);
  return success ? output : undefined;
}
