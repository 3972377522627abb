/*
 * Settles the case where two bundles write into the same row of the same sheet, by opening a row
 * below and moving the waiting steps into it. Each bundle is first reduced to the one row that it
 * writes. That row must then have been blank in its table before the other edit, unless one of the
 * bundles grows a table, where a different test decides. The result pairs the steps to run after
 * the other edit with that edit rewritten to bring its own new row.
 */
import {
  boundingRange,
  type CellPath,
  containsCell,
  containsRange,
  fromA1Text,
  limitRangeToGrid,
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
import { isGrowing, withRowsInFront } from "../rebasing/newRows.ts";
import type { Reason } from "../rebasing/Reason.ts";
import { rebaseEdits } from "../rebasing/rebaseEdits.ts";
import { resizesList } from "../rebasing/resizedLists.ts";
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
  const [sheet, row, col] = own;
  if (!theirs) return undefined;
  const isGrown = [waiting, reason.bundle].some((bundle) => bundle.some(isGrowing));
  const found = isGrown ? undefined : tableRowAt(theirs.before, [sheet, row, col]);
  const isMet = isGrown
    ? !withRowsInFront(waiting, reason)[0]
    : found?.isBlank && [own, other].every((path) => containsRange(rangeOf(found.path), rangeOf(path)));
  if (!isMet) return undefined;
  const insertionAt = (at: number): ShiftCells<typeof SheetOp.InsertCells> => ({
    t: SheetOp.InsertCells,
    path: [sheet, at, -1, at, -1],
    md: ShiftAxis.Y,
  });
  // With both edits in row 5, the new row goes in at 6 of the model that already has their edit,
  // so what they wrote stays at 5.
  const made = doAgain(theirs.model, [insertionAt(row + 1)]);
  if (!made) return undefined;
  const { names } = reason;
  // Here the insertion is at the row itself, because that is what pushes the waiting steps down: a
  // write to row 5 becomes one to row 6, the row just opened.
  const moved = rebaseEdits(waiting, { bundle: [insertionAt(row)], names }).bundle;
  // The own edit says where the table ends with both rows.
  const theirSteps = reason.bundle.filter((step) => !isGrown || !resizesList(step));
  const theirsBeside = rebaseEdits(theirSteps, { bundle: [insertionAt(row + 1)], names }).bundle;
  // The insertion has to precede the moved writes, or it would shift them on from row 6 to 7. For
  // the steps behind, the new row is at 5 and their writes fill it, which gives the same layout:
  // theirs at 5, the own ones at 6.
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
  // This is tested on the whole bundle, so a side effect that moves cells rules the edit out too,
  // although side effects don't count as writes.
  const isOther = (step: EditInstruction) =>
    movesCells(step) || (step.t === SheetOp.UpdateCells && !!(step.cutOptions ?? step.cutBack ?? step.movedRows));
  const sheet = written[0]?.path[0];
  if (!written.some(changesValues) || bundle.some(isOther) || written.some(({ path }) => path[0] !== sheet))
    return undefined;
  const areas = written.map((step) => step.t === SheetOp.UpdateCells && cellsOf(step.rows).usedArea);
  // One write without a used area is enough for no result. The areas count together: writes to
  // rows 5 and 6 span two rows and yield nothing.
  const all = areas.every((area) => !!area) ? boundingRange(areas) : undefined;
  return all && all[0] === all[2] ? [Number(sheet), ...all] : undefined;
}

/** The row of a table in which a cell is. It is blank with nothing but the formulas of its columns. */
export function tableRowAt(
  { worksheet }: SpreadsheetModel,
  [sheet, row, col]: CellPath,
): { readonly path: RangePath; readonly isBlank: boolean } | undefined {
  const { sheetData, tableParts } = worksheet[sheet]!;
  for (const { table } of tableParts.tablePart) {
    const { ref = "", headerRowCount = 1, totalsRowCount = 0, tableColumns } = table!;
    const [top, left, bottom, right] = limitRangeToGrid(fromA1Text(ref)!);
    // Header and totals rows don't belong to the body: a table over rows 0 to 10 with one of each
    // accepts rows 1 to 9.
    if (!containsCell([top + headerRowCount, left, bottom - totalsRowCount, right], row, col)) continue;
    let isBlank = true;
    sheetData.walk([row, left, row, right], (_, at) => {
      const isCalculated = !!tableColumns?.tableColumn[at - left]?.calculatedColumnFormula;
      // Each cell overwrites the answer of the one before, so the result relies on the walk ending
      // once the callback returns true for a filled cell. A formula is judged only by whether its
      // column has a calculated one, not by its text.
      isBlank = sheetData.formulaAt(row, at) ? isCalculated : sheetData.kindAt(row, at) <= CellKind.Blank;
      return !isBlank;
    });
    return { path: [sheet, row, left, row, right], isBlank };
  }
  return undefined;
}
