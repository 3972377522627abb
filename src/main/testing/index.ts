/** For tests, benchmarks and scripts that work with the running application. */
export { addPicture } from "./addPicture.ts";
export { buildApplication } from "./buildApplication.ts";
export { buildPages } from "./buildPages.ts";
export { DrivenApplication } from "./DrivenApplication.ts";
export { DrivenDocument } from "./DrivenDocument.ts";
export { DrivenPrintDialog } from "./DrivenPrintDialog.ts";
export { type Box, DrivenWindow, type Point } from "./DrivenWindow.ts";
export { DrivenWorkbook } from "./DrivenWorkbook.ts";
export { drawPicture } from "./drawPicture.ts";
export { framesDuring, timeToPaint } from "./frames.ts";
export { makeDocument, makeLongDocument, makeReviewedDocument, makeTableDocument, packBody } from "./makeDocument.ts";
export { makeFormattedWorkbook } from "./makeFormattedWorkbook.ts";
export { openEveryPopup } from "./openEveryPopup.ts";
export { recoveryCopies } from "./recoveryCopies.ts";
export { type FormulaRoutes, TestFormulaServer } from "./TestFormulaServer.ts";
export { TestPrinter } from "./TestPrinter.ts";
export { waitFor } from "./waitFor.ts";
export { watchPauses } from "./watchPauses.ts";
