/** Apart from the other tools, since these load both editors, which no test in a window needs. */
export { editTablesAtRandom } from "./editTablesAtRandom.ts";
export { pairsDocument } from "./pairsOfEdits.ts";
export { SharedText } from "./SharedText.ts";
export { shareDocumentAtRandom } from "./shareDocumentAtRandom.ts";
export { shareWorkbookAtRandom } from "./shareWorkbookAtRandom.ts";
