export { expandRangeOverMergedCells } from "./areas/expandRangeOverMergedCells.ts";
export { findArrayFormulas } from "./areas/findArrayFormulas.ts";
export { growToData, hasData } from "./areas/growToData.ts";
export { type MergedRange, mergeIndexOf } from "./areas/mergeIndexOf.ts";
export { intersectsPivotTable, tableNameAt } from "./areas/tablesAndPivotTablesOf.ts";
export { findSummedSpans, isTotalLabel } from "./areas/totalLines.ts";
export { applyBorders, type BorderSettings } from "./borders/applyBorders.ts";
export {
  type BorderLine,
  type BorderSides,
  type InnerSides,
  toBorderSides,
  toInnerSides,
} from "./borders/borderSides.ts";
export { demandRecalculation, processCalculationResult } from "./calculated/processCalculationResult.ts";
export type { CalculatedCell } from "./calculated/writeCalculatedCells.ts";
export { paletteColor } from "./charts/chartStyles.ts";
export { type ChartType, createChart } from "./charts/createChart.ts";
export {
  setChartBackground,
  setChartBorder,
  setChartLegend,
  setChartTitle,
  setPointColor,
  setSeriesColor,
} from "./charts/editChartStyle.ts";
export { addSeriesFromRange, deleteSeries, moveSeries, setCategories, updateSeries } from "./charts/editSeries.ts";
export { type ChartInfo, type ChartLayer, getChartInfo, type SeriesNode } from "./charts/getChartInfo.ts";
export { type SeriesEntry, type SeriesSource, seriesSourcesOf } from "./charts/getChartSeriesRanges.ts";
export { type ChartRanges, getSelectedChartRanges } from "./charts/getSelectedChartRanges.ts";
export { replaceChartRanges } from "./charts/replaceChartRanges.ts";
export { findSeriesFill, getFillColorNode } from "./charts/seriesFill.ts";
export { chartTypeOf, setChartType } from "./charts/setChartType.ts";
export {
  clearAll,
  clearComments,
  clearContents,
  clearFormats,
  clearLinks,
  clearValidations,
} from "./clearing/clearCells.ts";
export { buildClipboardRange } from "./clipboard/buildClipboardRange.ts";
export type { FormulaAdjuster } from "./clipboard/copiedCells.ts";
export { type CopiedFormula, copiedFormulaAt } from "./clipboard/copiedFormula.ts";
export { DraggedCells } from "./clipboard/DraggedCells.ts";
export { detachCells } from "./clipboard/detachCells.ts";
export { insertCopiedCells } from "./clipboard/insertCopiedCells.ts";
export { KeptCells } from "./clipboard/KeptCells.ts";
export { moveLines } from "./clipboard/moveLines.ts";
export { type PastedCell, type PastedFormat, type PastedTable, pasteCells } from "./clipboard/pasteCells.ts";
export { orderAlignedRanges, pasteRanges } from "./clipboard/pasteRanges.ts";
export { type PasteKind, pasteSpecial } from "./clipboard/pasteSpecial.ts";
export {
  type CommentThread,
  commentIndexOf,
  noteIndexOf,
  type PlacedNote,
  threadsOf,
} from "./comments/commentIndexOf.ts";
export { readNote } from "./comments/readNote.ts";
export { setNote } from "./comments/setNote.ts";
export {
  addCommentFromAuthor,
  convertNoteToThread,
  deleteThreadedComment,
  replyToThread,
  updateThreadedComment,
} from "./comments/threadedComments.ts";
export type { CellCondition, CellIcon } from "./conditionalFormats/CellCondition.ts";
export {
  changeConditionalFormats,
  moveConditionalFormattingRule,
  type RuleChanges,
  type RuleRecord,
  removeConditionalFormats,
} from "./conditionalFormats/conditionalFormats.ts";
export { conditionFinder, ruleFormatOf } from "./conditionalFormats/conditionFinder.ts";
export { parseTypedOperand, toTypedOperand } from "./conditionalFormats/operandTexts.ts";
export {
  type FormatRule,
  hasTooManyRules,
  MAX_EXTENSION_RULES,
  ruleIndexOf,
  rulesOf,
} from "./conditionalFormats/ruleIndexOf.ts";
export { toRuleRecord } from "./conditionalFormats/toRuleRecord.ts";
export { InstructionContext } from "./context/InstructionContext.ts";
export type { Refusal } from "./context/refuse.ts";
export type { FormulaResult, RowMeasure, SheetContext } from "./context/SheetContext.ts";
export { type CopiedAnchor, copyDrawing } from "./drawings/copyDrawing.ts";
export { type DrawingRect, insertPicture, type PictureAsset, removeDrawing } from "./drawings/drawings.ts";
export { type DrawingPlacement, placeDrawing } from "./drawings/placeDrawing.ts";
export { fillRange } from "./filling/fillRange.ts";
export { findFillRange } from "./filling/findFillRange.ts";
export {
  applyFilterColumn,
  clearAutoFilter,
  clearFilterConditions,
  createAutoFilter,
  filterByCell,
  reapplyFilter,
} from "./filters/autoFilter.ts";
export { DateFilterOperator, NumberFilterOperator, TextFilterOperator, toTextCondition } from "./filters/conditions.ts";
export { DYNAMIC_DATES, dynamicPeriod } from "./filters/dynamicPeriod.ts";
export type { FilterColumnModel } from "./filters/FilterColumnModel.ts";
export { findFilterArea } from "./filters/findFilterArea.ts";
export {
  type FilterColor,
  type FilterColumnChoices,
  type FilterValue,
  filtersOf,
  readFilterColumn,
  type SheetFilter,
} from "./filters/readFilterColumn.ts";
export { updateFixedAnchors } from "./following/adjustAnchors.ts";
export { nameFilterRanges } from "./following/nameFilterRange.ts";
export { setAlignment } from "./formats/setAlignment.ts";
export { setFill } from "./formats/setFill.ts";
export { setFont } from "./formats/setFont.ts";
export { setNumberFormat } from "./formats/setNumberFormat.ts";
export { columnSpans, defaultColumnWidth } from "./lines/columns.ts";
export { filteredRows, rowsHiddenByFilter, rowsUnderFilters, unfilteredRows } from "./lines/filteredRows.ts";
export { formulaLinkAt, type LinkFinder } from "./links/formulaLinks.ts";
export { type Hyperlink, removeHyperlinksInPath, setHyperlink } from "./links/hyperlinks.ts";
export { linkIndexOf } from "./links/linkIndexOf.ts";
export { mergeSelections } from "./merges/mergeSelections.ts";
export { unmergeCells } from "./merges/unmergeCells.ts";
export { addDefinedName, removeDefinedName, renameDefinedName, updateDefinedName } from "./names/definedNames.ts";
export { isVisibleDefinedName } from "./names/isVisibleDefinedName.ts";
export { type PageSetupChange, setPageSetup } from "./pages/setPageSetup.ts";
export { hasPassword, isPasswordOf } from "./protection/isPasswordOf.ts";
export { hasLockedCell, hasLockedLines, keepUnlocked, requireUnlocked } from "./protection/requireUnlocked.ts";
export { setCellsLocked } from "./protection/setCellsLocked.ts";
export { cellsOfReference } from "./references/cellsOfReference.ts";
export { findDefinedName } from "./references/findDefinedName.ts";
export { rangesOfReference } from "./references/rangesOfReference.ts";
export { resolveDefinedName } from "./references/resolveDefinedName.ts";
export { sheetIndexByName } from "./references/sheetIndexByName.ts";
export { type DataRegion, readDataRegion } from "./regions/readDataRegion.ts";
export { type ReplaceOutcome, replaceInCells } from "./search/replaceInCells.ts";
export { type SearchMatch, type SearchQuery, searchCells } from "./search/searchCells.ts";
export { getRangeBounds } from "./selection/getRangeBounds.ts";
export { type Direction, extendRangeInDirection } from "./selection/resizeSelection.ts";
export { copySheet } from "./sheets/copySheet.ts";
export { type UsableSheetName, usableSheetName } from "./sheets/sheetNames.ts";
export {
  addSheet,
  deleteSheet,
  moveSheet,
  renameSheet,
  setActiveSheet,
  setSheetColor,
  setSheetHidden,
  setSheetProtection,
} from "./sheets/sheets.ts";
export {
  deleteCells,
  deleteColumns,
  deleteRows,
  insertCells,
  insertColumns,
  insertRows,
  mergesSplitBy,
} from "./shifts/shiftCells.ts";
export { findCellsToFit, findResizedSheets } from "./sizes/findCellsToFit.ts";
export { fitRowHeights, fitRowHeightsDeferred } from "./sizes/fitRowHeights.ts";
export {
  hiddenSpans,
  isHiddenCell,
  setRowsColumnsVisibility,
  showableSpans,
} from "./sizes/setRowsColumnsVisibility.ts";
export { MAX_COLUMN_WIDTH, MAX_ROW_HEIGHT, resetRowHeight, setColumnWidth, setRowHeight } from "./sizes/setSizes.ts";
export { findSortArea } from "./sorting/findSortArea.ts";
export type { SortOrder } from "./sorting/orderRows.ts";
export { mergesSplitBySorting, type Sorting, sortRows } from "./sorting/sortRows.ts";
export { findFaults } from "./soundness/findFaults.ts";
export {
  type CellFormat,
  cellFormatAt,
  cellFormatOf,
  completeCellXf,
  defaultCellFont,
  type FormatChange,
  styleAt,
} from "./styles/cellFormat.ts";
export { hexOfColor } from "./styles/colors.ts";
export { builtInNumberFormats, setNumberFormatDecimals } from "./styles/numberFormats.ts";
export { findWholeFilterRange } from "./tables/extendTables.ts";
export { getCellEditText, numberText } from "./typing/getCellEditText.ts";
export { removeTotalFromList } from "./typing/removeTotalFromList.ts";
export { writeCellText } from "./typing/writeCellText.ts";
export { writeListChoice } from "./typing/writeListValue.ts";
export { removeDataValidations, updateDataValidation } from "./validations/dataValidations.ts";
export { hasValidValue } from "./validations/isAllowedValue.ts";
export { CHIP_COLOR, listColorsOf, listFormatFinder } from "./validations/listFormatFinder.ts";
export { listKeyOf, toStoredItem } from "./validations/listKeyOf.ts";
export {
  type ListChoice,
  type ListSource,
  listChoices,
  listSourceAt,
  listSourceOf,
} from "./validations/listSourceAt.ts";
export { type ListView, listViewOf } from "./validations/listViewOf.ts";
export { repairLists } from "./validations/repairLists.ts";
export { type SavedValidation, saveValidation } from "./validations/saveValidation.ts";
export {
  type Validation,
  type ValidationNode,
  validationAt,
  validationFormulaAt,
  validationId,
  validationIndexOf,
  validationsOf,
} from "./validations/validationIndexOf.ts";
export { displayedError, displayedTextAt, localFormatCode } from "./values/displayedTextAt.ts";
export { removeCellPictures } from "./values/removeCellPictures.ts";
export { buildSheetCellsUpdate, rewriteWorkbookFormulas } from "./values/rewriteFormulas.ts";
export { type PictureValue, setCellValues, setCellValueWithType } from "./values/setCellValues.ts";
export { storedTextAt } from "./values/storedTextAt.ts";
export { unlinkImportRangeCell } from "./values/unlinkImportRangeCell.ts";
export { freezePanes } from "./views/freezePanes.ts";
