import type { CellPath } from "@zorvy/ranges";
import { groupBy } from "@zorvy/utils";
import { CellStore } from "@zorvy/workbook";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { writeCells } from "../context/writeCells.ts";
import { styleWithLinkLook, styleWithoutLinkLook } from "../formats/linkLook.ts";
import { looksLinked } from "../links/formulaLinks.ts";
import { linkIndexOf } from "../links/linkIndexOf.ts";
import { styleAt } from "../styles/cellFormat.ts";
import { type CalculatedCell, writeCalculatedCells } from "./writeCalculatedCells.ts";

/** What matters here of an update of the workbook, and of its calculation. */
export interface CalculatedUpdate {
  /** An edit of another user has led to the results, and his page writes them. */
  readonly isOthers?: boolean;
  readonly isNewDocument?: boolean;
  readonly changesMerges?: boolean;
  /** Every formula has been calculated, to the end. */
  readonly isComplete?: boolean;
}

/**
 * Builds the bundle that brings a calculation's results into the workbook, for the caller to commit outside the
 * history. Where several users edit together, only the page of the one who made the edit writes results, and the other
 * pages get that bundle.
 */
export function processCalculationResult(
  context: InstructionContext,
  results: readonly CalculatedCell[],
  { isOthers, isNewDocument, changesMerges, isComplete }: CalculatedUpdate = {},
): void {
  if (isOthers) return;
  const changed = writeCalculatedCells(context, results);
  if (!isNewDocument && !changesMerges) {
    const links = new Set(results.flatMap(({ path, link }) => (link ? path.join() : [])));
    giveLinkLook(context, changed, (path) => links.has(path.join()));
  }
  if (results.some(({ isOutdated }) => isOutdated)) demandRecalculation(context);
  else if (isComplete) dropRecalculationDemand(context);
}

/**
 * Lets cells look like links while their formulas make them some. One with a link of the sheet's own has its look from
 * that.
 */
function giveLinkLook(
  context: InstructionContext,
  cells: readonly CellPath[],
  isLinked: (path: CellPath) => boolean,
): void {
  for (const [sheet, group] of groupBy(cells, ([sheet]) => sheet)) {
    const worksheet = context.model.worksheet[sheet];
    if (!worksheet) continue;
    const restyled = new CellStore();
    for (const path of group) {
      const [, row, col] = path;
      const style = styleAt(worksheet, row, col);
      const isLost = !isLinked(path) && looksLinked(context, worksheet, row, col);
      if (!isLost && (!isLinked(path) || linkIndexOf(worksheet).meets([row, col, row, col]))) continue;
      const s = isLost ? styleWithoutLinkLook(context, style) : styleWithLinkLook(context, style);
      if (s !== style) restyled.setCell(row, col, { ...worksheet.sheetData.cell(row, col), s });
    }
    writeCells(context, sheet, restyled, true);
  }
}

/** Makes whoever opens the file next calculate all of it: that program may have what we lack. */
export function demandRecalculation(context: InstructionContext): void {
  const { calcPr } = context.model.workbook;
  if (calcPr) context.update(["workbook", "calcPr"], "fullCalcOnLoad", true);
  else context.update(["workbook"], "calcPr", { fullCalcOnLoad: true });
}

/** The file no longer has to ask the next program that opens it to calculate everything. */
function dropRecalculationDemand(context: InstructionContext): void {
  if (context.model.workbook.calcPr?.fullCalcOnLoad) context.update(["workbook", "calcPr"], "fullCalcOnLoad");
}
