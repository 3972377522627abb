/*
 * Joins the stores for AI formulas and imported ranges into one object that answers formulas.
 * Calls and cell details go to one of the two stores, while the end of a calculation and the
 * shutdown are passed to both.
 */
import { AiCellsStore } from "../aiCells/AiCellsStore.ts";
import type { AiRequester } from "../aiCells/AiRequester.ts";
import { ImportRangesStore } from "../importRanges/ImportRangesStore.ts";
import type { ImportRequester } from "../importRanges/ImportRequester.ts";
import type { CalculatedWorkbook } from "./CalculatedWorkbook.ts";
import type { FollowingAnswers } from "./outsideAnswers.ts";

/** Answers formulas over a session's server: each function has a store of its own. */
export function answerOverServer(
  workbook: CalculatedWorkbook,
  requester: AiRequester & ImportRequester,
  pollingInterval?: number,
): FollowingAnswers & { readonly aiCells: AiCellsStore; readonly importRanges: ImportRangesStore } {
  const aiCells = new AiCellsStore(workbook, requester, pollingInterval);
  const importRanges = new ImportRangesStore(workbook, requester);
  return {
    aiCells,
    importRanges,
    // Any call other than `IMPORTRANGE` goes to the AI store.
    answerTo: (call) => (call.name === "IMPORTRANGE" ? importRanges : aiCells).answerTo(call),
    // No function name is given here, so a link known for the cell decides which store is asked.
    detailsOf: (cell, row, column) =>
      (importRanges.hasLink(cell) ? importRanges : aiCells).detailsOf(cell, row, column),
    afterCalculation() {
      aiCells.afterCalculation();
      importRanges.afterCalculation();
    },
    destroy() {
      aiCells.destroy();
      importRanges.destroy();
    },
  };
}
