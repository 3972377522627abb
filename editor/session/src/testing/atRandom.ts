/** Apart from the other tools, since these load both editors, which no test in a window needs. */
export { pairsDocument } from "./pairsOfEdits.ts";
export { shareDocumentAtRandom } from "./shareDocumentAtRandom.ts";
export { shareWorkbookAtRandom } from "./shareWorkbookAtRandom.ts";
