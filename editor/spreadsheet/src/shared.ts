/** Exports for web pages of a server, which load workbooks differently and support editing by several users. */

export type { AiRequester } from "./aiCells/AiRequester.ts";
export { CalculationStore, calculationStore } from "./calculation/CalculationStore.ts";
export { FormulaBarStore, formulaBarStore } from "./cellEditor/FormulaBarStore.ts";
export { TextInputHistory } from "./cellEditor/TextInputHistory.ts";
export { isOverErrorMarker } from "./cellErrors/isOverErrorMarker.ts";
export { CopiedRangeStore, copiedRangeStore } from "./clipboard/CopiedRangeStore.ts";
export { cutRangeAfterChange } from "./clipboard/pathAfterChange.ts";
export { collaboratorsOverlayStore } from "./collaborators/CollaboratorsOverlayStore.ts";
export { collaboratorsStore } from "./collaborators/CollaboratorsStore.ts";
export { commentPopupStore } from "./comments/CommentPopupStore.ts";
export { CommandManager, type CommittedChange, commandManager } from "./editing/CommandManager.ts";
export { cellsAfterSteps, onlyMovesCells, rangeAfterCut } from "./editing/cellsAfterChange.ts";
export { sheetContext } from "./editing/PageSheetContext.ts";
export { remoteEdits } from "./editing/RemoteEdits.ts";
export { adjustPartialShifts } from "./editing/wholeShifts.ts";
export { connectToFormulaServer } from "./formulaServer/connectToFormulaServer.ts";
export { type SheetSelection, savedSelection } from "./grid/fileView.ts";
export { panesStore } from "./grid/PanesStore.ts";
export { ScrollStore, scrollStore } from "./grid/ScrollStore.ts";
export { workbookOpening } from "./grid/WorkbookOpening.ts";
export type { ImporterNotifier } from "./importRanges/ImporterNotifier.ts";
export type { ImportRequester, LinkedRanges, RangeUpdate } from "./importRanges/ImportRequester.ts";
export { type RangeBundles, type SourceChange, SourceRanges } from "./importRanges/SourceRanges.ts";
export type { CalculatedWorkbook } from "./outside/CalculatedWorkbook.ts";
export {
  ExternalValueProvider,
  externalValueProvider,
  type WorkbookExternalValues,
} from "./outside/externalValueProvider.ts";
export { ServerRefusal } from "./outside/ServerRefusal.ts";
export { replaceAssetIdInWorkbook } from "./pictures/replaceAssetIdInWorkbook.ts";
export { printSnapshotService } from "./printing/PrintSnapshotService.ts";
export { renderWorkbook } from "./printing/renderWorkbook.ts";
export { SelectionStore, selectionStore } from "./selection/SelectionStore.ts";
export { sheetsStore } from "./sheets/SheetsStore.ts";
