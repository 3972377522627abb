/** What scripts run on real documents. It loads every command of the editor. */

export { settleAllRevisions } from "../tracking/settleRevisions.ts";
export { editAtRandom } from "./editAtRandom.ts";
export { TestEditor } from "./openEditor.ts";
export { pasteWhole } from "./pasteWhole.ts";
export { replayTrace, type Trace } from "./replayTrace.ts";
export { trackAtRandom } from "./trackAtRandom.ts";
export { editingFlags } from "./withFlags.ts";
