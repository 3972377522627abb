export { shareDocumentAtRandom } from "./shareDocumentAtRandom.ts";
export { type SharedFile, TestSite } from "./TestSite.ts";
