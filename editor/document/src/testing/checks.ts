/** What scripts run on real documents. It loads every command of the editor. */

export { commentStore } from "../comments/CommentStore.ts";
export { editLink, insertLink } from "../links/linkCommands.ts";
export { selectedRect } from "../places/TableRect.ts";
export { settleSelection } from "../review/settleCommands.ts";
export { selectRect } from "../tables/selectRect.ts";
export { insertTableColumns, removeSelectedTableColumns } from "../tables/structure/columns.ts";
export { deleteTable } from "../tables/structure/deleteTable.ts";
export { mergeCells } from "../tables/structure/mergeCells.ts";
export { insertTableRowsAction, removeSelectedTableRows } from "../tables/structure/rows.ts";
export { revisionMode, setTracking } from "../tracking/RevisionMode.ts";
export { settleAllRevisions } from "../tracking/settleRevisions.ts";
export { deleteBackward } from "../typing/deleteText.ts";
export { typeText } from "../typing/typeText.ts";
export { editAtRandom } from "./editAtRandom.ts";
export { generateDocument } from "./generateDocument.ts";
export { mixedBody, mixedParts } from "./mixedDocument.ts";
export { assertSame, openEditor, TestEditor } from "./openEditor.ts";
export { pasteWhole } from "./pasteWhole.ts";
export { randomCommands } from "./randomCommands.ts";
export { readingOf } from "./readingOf.ts";
export { replayTrace } from "./replayTrace.ts";
export { withSampleImages } from "./sampleImage.ts";
export { selectAtRandom } from "./selectAtRandom.ts";
export { trackAtRandom } from "./trackAtRandom.ts";
export { editingFlags } from "./withFlags.ts";
