/*
 * Draws random arguments for inserting and deleting rows, columns and cells and for changes to
 * whole sheets. The operations in randomShifts form a table of their own, which the full table
 * spreads, so an entry added there runs in both. Sheets come from two sources: anySheet draws from
 * all sheet positions, while dice.block, dice.range and dice.sheet serve the operations that work
 * on the contents of a worksheet.
 */
import { ShiftAxis } from "@zorvy/ranges";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { copySheet } from "../sheets/copySheet.ts";
import {
  addSheet,
  deleteSheet,
  moveSheet,
  renameSheet,
  setSheetColor,
  setSheetHidden,
  setSheetProtection,
} from "../sheets/sheets.ts";
import {
  deleteCells,
  deleteColumns,
  deleteRows,
  insertCells,
  insertColumns,
  insertRows,
} from "../shifts/shiftCells.ts";
import type { RandomOperation } from "./randomOperations.ts";
import type { SheetDice } from "./SheetDice.ts";

/**
 * Plan and plan differ only in case, Q1 and R1C1 read as cell addresses, and a:b has a colon,
 * which Excel doesn't allow in sheet names. Several others need quotes in a formula, and the
 * apostrophe in It's must be doubled there.
 */
const NAMES = ["Plan", "План на год", "It's", "2026", "Q1", "a-b", "R1C1", "plan", "a:b"];
const AXES = [ShiftAxis.X, ShiftAxis.Y];
const NEIGHBOURS = ["before", "after"] as const;

/** Operations that other programs do in the same way, so that the results can be compared. */
export const randomShifts: Readonly<Record<string, RandomOperation>> = {
  insertRows(context, dice) {
    const [sheet, top, , bottom] = dice.block(context.model);
    // Inserts as many rows as the block has, on either side of it.
    return insertRows(context, sheet, top, bottom, dice.pick(NEIGHBOURS));
  },
  insertColumns(context, dice) {
    const [sheet, , left, , right] = dice.block(context.model);
    return insertColumns(context, sheet, left, right, dice.pick(NEIGHBOURS));
  },
  deleteRows(context, dice) {
    const [sheet, top, , bottom] = dice.block(context.model);
    // Half of the time only the first row of the block is deleted, so small deletions are frequent
    // too.
    return deleteRows(context, sheet, top, dice.oneIn(2) ? top : bottom);
  },
  deleteColumns(context, dice) {
    const [sheet, , left, , right] = dice.block(context.model);
    return deleteColumns(context, sheet, left, dice.oneIn(2) ? left : right);
  },
  renameSheet: (context, dice) => renameSheet(context, anySheet(context, dice), dice.pick(NAMES)),
};

/** Operations on rows, columns and sheets. */
export const randomStructureOperations: Readonly<Record<string, RandomOperation>> = {
  ...randomShifts,
  insertCells: (context, dice) =>
    insertCells(context, dice.range(context.model), dice.pick(AXES), dice.pick(NEIGHBOURS)),
  deleteCells: (context, dice) => deleteCells(context, dice.range(context.model), dice.pick(AXES)),
  // One more than the number of sheets, so that a sheet can also be added after the last: with
  // three sheets the index is 0 to 3.
  addSheet: (context, dice) => addSheet(context, dice.below(context.model.worksheet.length + 1)),
  copySheet: (context, dice) => copySheet(context, anySheet(context, dice)),
  // Both indexes are drawn independently, so a sheet may be moved to its own place.
  moveSheet: (context, dice) => moveSheet(context, anySheet(context, dice), anySheet(context, dice)),
  // The other operations need at least one worksheet.
  deleteSheet: (context, dice) =>
    context.model.worksheet.filter(Boolean).length > 1 && deleteSheet(context, anySheet(context, dice)),
  setSheetColor: (context, dice) =>
    setSheetColor(
      context,
      anySheet(context, dice),
      dice.pick([undefined, { rgb: "FF2E7D32" }, { theme: 4, tint: 0.4 }]),
    ),
  setSheetHidden: (context, dice) => setSheetHidden(context, anySheet(context, dice), dice.oneIn(2)),
  setSheetProtection: (context, dice) =>
    setSheetProtection(context, dice.sheet(context.model), { sheet: dice.oneIn(2) }),
};

/** The index of a random sheet, which may also be a chart sheet. */
function anySheet({ model }: InstructionContext, dice: SheetDice): number {
  // Chart sheets keep an empty place in `worksheet`, so its length counts them too, and an index
  // from here may have no worksheet behind it.
  return dice.below(model.worksheet.length);
}
