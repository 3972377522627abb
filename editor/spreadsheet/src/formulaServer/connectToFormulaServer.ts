import { AiCellsStore } from "../aiCells/AiCellsStore.ts";
import type { AiRequester } from "../aiCells/AiRequester.ts";
import { currentAiCells } from "../aiCells/currentAiCells.ts";
import { currentImportRanges } from "../importRanges/currentImportRanges.ts";
import type { ImporterNotifier } from "../importRanges/ImporterNotifier.ts";
import { type ImportLimits, ImportRangesStore } from "../importRanges/ImportRangesStore.ts";
import type { ImportRequester } from "../importRanges/ImportRequester.ts";
import type { CalculatedWorkbook } from "../outside/CalculatedWorkbook.ts";
import type { WorkbookExternalValues } from "../outside/externalValueProvider.ts";

/**
 * In milliseconds: how often the server is asked for changes in other workbooks, and for workbooks that import from
 * this one.
 */
const REFRESHING_INTERVAL = 60_000;

/**
 * Connects the formulas of the open workbook to a server. Each kind of function has its own store, which its feature
 * displays.
 */
export function connectToFormulaServer(
  workbook: CalculatedWorkbook,
  requester: AiRequester & ImportRequester,
  news: ImporterNotifier,
  { pollingInterval, limits }: { pollingInterval?: number; limits?: ImportLimits } = {},
): WorkbookExternalValues {
  const aiCells = (currentAiCells.store = new AiCellsStore(workbook, requester, pollingInterval));
  const importRanges = (currentImportRanges.store = new ImportRangesStore(workbook, requester, limits));
  const refresh = async () => {
    void news.refresh();
    news.followImport(await importRanges.fetchAndApplyUpdates());
  };
  void refresh();
  const timer = setInterval(refresh, REFRESHING_INTERVAL);
  return {
    valueOf: (call) => (call.name === "IMPORTRANGE" ? importRanges : aiCells).valueOf(call),
    detailsOf: (cell, row, column) => (importRanges.linkAt(cell) ? importRanges : aiCells).detailsOf(cell, row, column),
    get cellsWithoutValue() {
      return importRanges.unreadCells;
    },
    follow(isEdit) {
      news.follow(isEdit);
      if (!isEdit) aiCells.countBlockedResponses();
    },
    afterCalculation() {
      aiCells.afterCalculation();
      importRanges.afterCalculation();
    },
    destroy() {
      clearInterval(timer);
      aiCells.destroy();
      importRanges.destroy();
      news.destroy();
    },
  };
}
