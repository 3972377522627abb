import {
  boundingRange,
  fromA1Text,
  limitRangeToGrid,
  type Range,
  type RangePath,
  rangeOf,
  ShiftAxis,
} from "@zorvy/ranges";
import { CellKind, type SpreadsheetModel } from "@zorvy/workbook";
import { movesCells } from "../instruction/cellsAfterStep.ts";
import { cellsOf } from "../instruction/cellsOf.ts";
import type { EditInstruction, ShiftCells } from "../instruction/EditInstruction.ts";
import { SheetOp } from "../instruction/SheetOp.ts";
import { changesValues } from "../rebasing/newerCells.ts";
import { isGrowing } from "../rebasing/newRows.ts";
import type { Reason } from "../rebasing/Reason.ts";
import { rebaseEdits } from "../rebasing/rebaseEdits.ts";
import { shiftsFirst } from "../rebasing/shiftsFirst.ts";
import type { BehindEachOther, DoAgain } from "./cutInTime.ts";
import { type KeptInstruction, keep } from "./namedItems.ts";

/**
 * New steps that write into a blank row of a table into which another user has just written. They get a row of their own below that. Nothing for
 * any others.
 */
export function inOwnRow(
  waiting: readonly KeptInstruction[],
  reason: Reason,
  doAgain: DoAgain,
): BehindEachOther | undefined {
  const [own, other] = [rowWritten(waiting), rowWritten(reason.bundle)];
  if (!own || !other || reason.mark?.takesBack || own[0] !== other[0] || own[1] !== other[1]) return undefined;
  const theirs = reason.getMade?.();
  if (!theirs || !isBlankInTable(theirs.before, own, other)) return undefined;
  const [sheet, row] = own;
  const insertionAt = (at: number): ShiftCells<typeof SheetOp.InsertCells> => ({
    t: SheetOp.InsertCells,
    path: [sheet, at, -1, at, -1],
    md: ShiftAxis.Y,
  });
  const made = doAgain(theirs.model, [insertionAt(row + 1)]);
  if (!made) return undefined;
  const { names } = reason;
  const moved = rebaseEdits(waiting, { bundle: [insertionAt(row)], names }).bundle;
  const theirsBeside = rebaseEdits(reason.bundle, { bundle: [insertionAt(row + 1)], names }).bundle;
  return {
    steps: [...shiftsFirst(made.cmd.bundle.map((step) => keep(step, [made.model, theirs.model]))), ...moved],
    behind: {
      ...reason,
      bundle: [{ ...insertionAt(row), isForNew: true } as EditInstruction, ...theirsBeside],
      hasTakenRow: true,
    },
    back: [],
    hurt: [],
  };
}

/** The cells of a single row into which an edit writes something, if it does nothing else to cells. */
function rowWritten(bundle: readonly EditInstruction[]): RangePath | undefined {
  const written = bundle.filter((step) => step.t === SheetOp.UpdateCells && !step.sideEffect);
  const isOther = (step: EditInstruction) =>
    movesCells(step) ||
    isGrowing(step) ||
    (step.t === SheetOp.UpdateCells && !!(step.cutOptions ?? step.cutBack ?? step.movedRows));
  const sheet = written[0]?.path[0];
  if (!written.some(changesValues) || bundle.some(isOther) || written.some(({ path }) => path[0] !== sheet))
    return undefined;
  const areas = written.map((step) => step.t === SheetOp.UpdateCells && cellsOf(step.rows).usedArea);
  const all = areas.every((area) => !!area) ? boundingRange(areas) : undefined;
  return all && all[0] === all[2] ? [Number(sheet), ...all] : undefined;
}

/** Whether these cells are in one row of a table that has nothing but the formulas of its columns. */
function isBlankInTable({ worksheet }: SpreadsheetModel, ...[own, other]: readonly [RangePath, RangePath]): boolean {
  const { sheetData, tableParts } = worksheet[own[0]]!;
  const [row, first, , last] = boundingRange([rangeOf(own), rangeOf(other)])!;
  return tableParts.tablePart.some(({ table }) => {
    const { ref = "", headerRowCount = 1, totalsRowCount = 0, tableColumns } = table!;
    const [top, left, bottom, right]: Range = limitRangeToGrid(fromA1Text(ref)!);
    if (row < top + headerRowCount || row > bottom - totalsRowCount || first < left || last > right) return false;
    let isBlank = true;
    sheetData.walk([row, left, row, right], (_, col) => {
      const isCalculated = !!tableColumns?.tableColumn[col - left]?.calculatedColumnFormula;
      isBlank = sheetData.formulaAt(row, col) ? isCalculated : sheetData.kindAt(row, col) <= CellKind.Blank;
      return !isBlank;
    });
    return isBlank;
  });
}
