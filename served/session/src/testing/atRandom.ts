/** Separate from the other test tools, because these load both editors, which tests in windows don't need. */
export { editTablesAtRandom } from "./editTablesAtRandom.ts";
export { pairsDocument } from "./pairsOfEdits.ts";
export { SharedText } from "./SharedText.ts";
export { shareDocumentAtRandom } from "./shareDocumentAtRandom.ts";
export { shareWorkbookAtRandom } from "./shareWorkbookAtRandom.ts";
