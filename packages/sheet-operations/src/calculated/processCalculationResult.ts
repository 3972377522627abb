import type { CellPath } from "@zorvy/ranges";
import { groupBy } from "@zorvy/utils";
import { CellStore } from "@zorvy/workbook";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { writeCells } from "../context/writeCells.ts";
import { styleWithLinkFormat, styleWithoutLinkFormat } from "../formats/linkFormat.ts";
import { hasFormulaLinkFormat } from "../links/formulaLinks.ts";
import { linkIndexOf } from "../links/linkIndexOf.ts";
import { styleAt } from "../styles/cellFormat.ts";
import { type CalculatedCell, writeCalculatedCells } from "./writeCalculatedCells.ts";

/** The properties of an update and its calculation that decide what is written. */
export interface CalculatedUpdate {
  /** Whether another user's edit caused the results, so that their client writes them. */
  readonly isOthers?: boolean;
  readonly isNewDocument?: boolean;
  readonly changesMerges?: boolean;
  /** Whether every formula has been calculated. */
  readonly isComplete?: boolean;
}

/**
 * Writes the results of a calculation into the workbook. The caller has to commit them without an undo step. When
 * several users edit, only the client that made the edit writes results, and the others receive them.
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
    applyLinkFormat(context, changed, (path) => links.has(path.join()));
  }
  if (results.some(({ isOutdated }) => isOutdated)) demandRecalculation(context);
  else if (isComplete) dropRecalculationDemand(context);
}

/** Formats cells as links while their formulas create links. Cells with their own link keep its format. */
function applyLinkFormat(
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
      const isLost = !isLinked(path) && hasFormulaLinkFormat(context, worksheet, row, col);
      if (!isLost && (!isLinked(path) || linkIndexOf(worksheet).intersects([row, col, row, col]))) continue;
      const s = isLost ? styleWithoutLinkFormat(context, style) : styleWithLinkFormat(context, style);
      if (s !== style) restyled.setCell(row, col, { ...worksheet.sheetData.cell(row, col), s });
    }
    writeCells(context, sheet, restyled, true);
  }
}

/**
 * Makes the next program that opens the file recalculate everything, because it may support functions that we don't.
 */
export function demandRecalculation(context: InstructionContext): void {
  const { calcPr } = context.model.workbook;
  if (calcPr) context.update(["workbook", "calcPr"], "fullCalcOnLoad", true);
  else context.update(["workbook"], "calcPr", { fullCalcOnLoad: true });
}

/** Removes the request that the next program recalculates everything. */
function dropRecalculationDemand(context: InstructionContext): void {
  if (context.model.workbook.calcPr?.fullCalcOnLoad) context.update(["workbook", "calcPr"], "fullCalcOnLoad");
}
