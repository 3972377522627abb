import type { CellPath } from "@zorvy/ranges";
import { groupBy } from "@zorvy/utils";
import { CellStore } from "@zorvy/workbook";
import { styleWithLinkLook, styleWithoutLinkLook } from "../formats/linkLook.ts";
import type { InstructionContext } from "../InstructionContext.ts";
import { linkIndexOf } from "../links/linkIndexOf.ts";
import { styleAt } from "../styles/cellFormat.ts";
import { writeCells } from "../values/writeCells.ts";
import { type CalculatedCell, writeCalculatedCells } from "./writeCalculatedCells.ts";

/** What calculation has made of one update of the workbook. */
export interface CalculationResult {
  readonly recalculatedCells: readonly CalculatedCell[];
  /** The cells that the update itself has changed or removed. */
  readonly changedCells: readonly CellPath[];
  /** The links that formulas among all these give. They are in no list of the workbook. */
  readonly hyperlinks: readonly VirtualHyperlink[];
  /** Every formula has been calculated, to the end. */
  readonly canDropDemand?: boolean;
}

export interface VirtualHyperlink {
  readonly path: CellPath;
  readonly link: string;
  readonly isError?: boolean;
}

/** What matters here of the update that was calculated. */
export interface CalculatedUpdate {
  /** Another user has made it, whose page writes the results. */
  readonly isOthers?: boolean;
  readonly isNewDocument?: boolean;
  readonly mergedCellsUpdated?: boolean;
}

/** What writing back asks of the grid and the panels. */
export interface CalculationPage {
  /** These cells may show something else now. */
  invalidateCells(cells: readonly CellPath[]): void;
  /**
   * Forgets the links that formulas gave in some cells, keeps these instead, and answers the cells that are left without and
   * should lose the look of a link.
   */
  replaceVirtualHyperlinks(cells: readonly CellPath[], hyperlinks: readonly VirtualHyperlink[]): CellPath[];
}

/**
 * Builds the bundle that brings a calculation's results into the workbook, for the caller to commit outside the history.
 * Only the page of the user who made the update writes anything: the others get that bundle.
 */
export function processCalculationResult(
  context: InstructionContext,
  result: CalculationResult,
  update: CalculatedUpdate,
  page: CalculationPage,
): void {
  const cells = [...result.recalculatedCells.map(({ path }) => path), ...result.changedCells];
  page.invalidateCells(cells);
  const unlinked = page.replaceVirtualHyperlinks(cells, result.hyperlinks);
  if (update.isOthers) return;

  const changed = writeCalculatedCells(context, result.recalculatedCells);
  if (result.hyperlinks.length && !update.isNewDocument && !update.mergedCellsUpdated) {
    const links = new Set(result.hyperlinks.map(({ path }) => path.join()));
    restyleUnlessLinked(
      context,
      changed.filter((path) => links.has(path.join())),
      styleWithLinkLook,
    );
  }
  restyleUnlessLinked(context, unlinked, styleWithoutLinkLook);
  if (result.recalculatedCells.some(({ isOutdated }) => isOutdated)) demandRecalculation(context);
  else if (result.canDropDemand) dropRecalculationDemand(context);
}

/** A cell with a link of the sheet's own has its look from that. */
function restyleUnlessLinked(
  context: InstructionContext,
  cells: readonly CellPath[],
  look: typeof styleWithLinkLook,
): void {
  for (const [sheet, group] of groupBy(cells, ([sheet]) => sheet)) {
    const worksheet = context.model.worksheet[sheet];
    if (!worksheet) continue;
    const restyled = new CellStore();
    for (const [, row, col] of group) {
      if (linkIndexOf(worksheet).meets([row, col, row, col])) continue;
      const style = styleAt(worksheet, row, col);
      const s = look(context, style);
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
