/** For tests, benchmarks and scripts that work with the running application. */
export { DrivenApplication } from "./DrivenApplication.ts";
export { type Box, DrivenWindow, type Point } from "./DrivenWindow.ts";
export { makeDocument, makeLongDocument } from "./makeDocument.ts";
export { waitFor } from "./waitFor.ts";
