import * as v from "valibot";

const snapshotMetadata = v.looseObject({
  /** The version up to which the document is permanent. The snapshot shows it as it was then. */
  criticalFrontier: v.array(v.string()),
  /** The bundles that were behind that when the snapshot was made, in their order. */
  requiredBundleIds: v.array(v.number()),
  /** Whether the file had content that users would expect to edit, and can't. */
  hasUnsupportedNodes: v.fallback(v.optional(v.boolean()), undefined),
  /** How many steps a user can undo. What isn't a size changes nothing. */
  undoStackSize: v.fallback(v.optional(v.pipe(v.number(), v.integer(), v.minValue(1))), undefined),
});
export type SnapshotMetadata = v.InferOutput<typeof snapshotMetadata>;

/** Reads what says how a snapshot goes on. Those of documents that are kept as commands have none. */
export function readSnapshotMetadata(content: unknown): SnapshotMetadata | undefined {
  const { success, output } = v.safeParse(snapshotMetadata, content);
  return success ? output : undefined;
}
