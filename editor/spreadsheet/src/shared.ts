/** For pages that load their workbook in another way, and edit it together with others. */

export type { AiRequester } from "./aiCells/AiRequester.ts";
export { formulaBarStore } from "./cellEditor/FormulaBarStore.ts";
export { followTypedCell } from "./cellEditor/followTypedCell.ts";
export { LostCells } from "./clipboard/LostCells.ts";
export { collaboratorsOverlayStore } from "./collaborators/CollaboratorsOverlayStore.ts";
export { collaboratorsStore } from "./collaborators/CollaboratorsStore.ts";
export { commentPopupStore } from "./comments/CommentPopupStore.ts";
export { drawingsStore } from "./drawings/DrawingsStore.ts";
export { type CommittedChange, commandManager, type UnseenEntry } from "./editing/CommandManager.ts";
export { cellsAfterSteps, rearranges } from "./editing/cellsAfter.ts";
export { doAgainHere, filterAgainHere, mendWorkbookHere } from "./editing/PageSheetContext.ts";
export { answerOverServer } from "./formulaServer/answerOverServer.ts";
export { workbookOpening } from "./grid/WorkbookOpening.ts";
export type { ImportersNews } from "./importRanges/ImportersNews.ts";
export type { ImportRequester, LinkedRanges, RangeUpdate } from "./importRanges/ImportRequester.ts";
export { type RangeBundles, type SourceChange, SourceRanges } from "./importRanges/SourceRanges.ts";
export type { CalculatedWorkbook } from "./outside/CalculatedWorkbook.ts";
export { OutsideAnswers, outsideAnswers, type WorkbookAnswers } from "./outside/outsideAnswers.ts";
export { ServerRefusal } from "./outside/ServerRefusal.ts";
export { followAsset } from "./pictures/followAsset.ts";
export { printSnapshotService } from "./printing/PrintSnapshotService.ts";
export { renderWorkbook } from "./printing/renderWorkbook.ts";
export { selectionStore } from "./selection/SelectionStore.ts";
export { sheetsStore } from "./sheets/SheetsStore.ts";
