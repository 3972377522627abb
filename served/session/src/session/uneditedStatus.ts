/** What pages without a server of their own take for its answer about a text that nobody has edited yet. */
export const UNEDITED_STATUS = {
  mode: "WOPI_EDIT",
  currentSnapshotBundleId: 0,
  currentSnapshotIndex: 0,
  currentBundleId: 0,
  files: {
    "chunks.json": ["chunk0.json"],
    "metadata.json": { criticalFrontier: [], currentFrontier: [], requiredBundleIds: [], consistency: {} },
  },
  timeline: 1,
  currentSnapshotSource: "BUNDLES",
  requestedEditor: true,
};
