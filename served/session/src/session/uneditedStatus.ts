/** The status that web pages without a real server use as its response, for a text document without edits. */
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
