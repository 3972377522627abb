/** For tests, benchmarks and scripts that work with the running application. */
export { DrivenApplication } from "./DrivenApplication.ts";
export type { DrivenWindow } from "./DrivenWindow.ts";
export { makeDocument, makeLongDocument } from "./makeDocument.ts";
export { waitFor } from "./waitFor.ts";
