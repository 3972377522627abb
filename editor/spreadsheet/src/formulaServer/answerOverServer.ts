import { AiCellsStore } from "../aiCells/AiCellsStore.ts";
import type { AiRequester } from "../aiCells/AiRequester.ts";
import { type ImportLimits, ImportRangesStore } from "../importRanges/ImportRangesStore.ts";
import type { ImportRequester } from "../importRanges/ImportRequester.ts";
import type { CalculatedWorkbook } from "../outside/CalculatedWorkbook.ts";
import type { WorkbookAnswers } from "../outside/outsideAnswers.ts";

/** How often the server is asked what has changed in other spreadsheets, and who imports from this one. */
const REFRESHING_INTERVAL = 60_000;

/** Sees to it that those who import ranges of this workbook hear of its edits. */
export interface ImportersNews {
  /** Asks who imports from here. */
  refresh(): Promise<void>;
  /** The workbook has changed: by an edit, or by the results of one. */
  follow(isEdit: boolean): void;
  /** Imported data are about to change it, which have come over so many other spreadsheets. */
  followImport(recursionIndex: number): void;
  destroy(): void;
}

/** Answers a workbook's formulas over a server: each function has a store of its own. */
export function answerOverServer(
  workbook: CalculatedWorkbook,
  requester: AiRequester & ImportRequester,
  news: ImportersNews,
  { pollingInterval, limits }: { pollingInterval?: number; limits?: ImportLimits } = {},
): WorkbookAnswers {
  const aiCells = new AiCellsStore(workbook, requester, pollingInterval);
  const importRanges = new ImportRangesStore(workbook, requester, limits);
  const refresh = async () => {
    void news.refresh();
    news.followImport(await importRanges.fetchAndApplyUpdates());
  };
  void refresh();
  const timer = setInterval(refresh, REFRESHING_INTERVAL);
  return {
    aiCells,
    importRanges,
    answerTo: (call) => (call.name === "IMPORTRANGE" ? importRanges : aiCells).answerTo(call),
    detailsOf: (cell, row, column) => (importRanges.linkAt(cell) ? importRanges : aiCells).detailsOf(cell, row, column),
    follow: (isEdit) => news.follow(isEdit),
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
