/** For tests, benchmarks and scripts that work with the running application. */
export { DrivenApplication } from "./DrivenApplication.ts";
export { DrivenDocument } from "./DrivenDocument.ts";
export { DrivenPrintDialog } from "./DrivenPrintDialog.ts";
export { type Box, DrivenWindow, type Point } from "./DrivenWindow.ts";
export { DrivenWorkbook } from "./DrivenWorkbook.ts";
export { drawPicture } from "./drawPicture.ts";
export { makeDocument, makeLongDocument, makeReviewedDocument, makeTableDocument, packBody } from "./makeDocument.ts";
export { makeFormattedWorkbook } from "./makeFormattedWorkbook.ts";
export { recoveryCopies } from "./recoveryCopies.ts";
export { TestPrinter } from "./TestPrinter.ts";
export { waitFor } from "./waitFor.ts";
export { watchPauses } from "./watchPauses.ts";
