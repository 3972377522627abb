import { mapFormulaReferences } from "@zorvy/formulas";
import { cellsAfterStep, type EditInstruction, movesCells, SheetOp } from "@zorvy/instructions";
import { type CellPath, containsSpan, type RangePath, ShiftAxis, spanOf, withSpan } from "@zorvy/ranges";
import {
  EditedField,
  hasData,
  type InstructionContext,
  linesOf,
  type ResizedList,
  referenceToLists,
  resizeLists,
  tablesAndPivotTablesOf,
  tablesWith,
} from "@zorvy/sheet-operations";
import type { SpreadsheetModel } from "@zorvy/workbook";
import { grownLists } from "../rebasing/newRows.ts";

/** Lets formulas that didn't know yet which rows some steps have given to tables read these, too. */
export function readGrownTables(context: InstructionContext, steps: readonly EditInstruction[]): void {
  for (const [area, lists] of grownTables(context.model, steps)) resizeLists(context, area, ShiftAxis.Y, lists);
}

/**
 * A formula that the user is still typing, as it reads all of a table to which another user has given rows meanwhile.
 */
export function withGrownTables(
  formula: string,
  home: CellPath,
  model: SpreadsheetModel,
  others: readonly EditInstruction[],
): string {
  return grownTables(model, others).reduce((text, [area, lists]) => {
    const reference = referenceToLists(model, area, ShiftAxis.Y, lists);
    return mapFormulaReferences(text, (other) => reference(other, home));
  }, formula);
}

/**
 * Says once more where a list ends whose last row was blank until this edit has filled it. When two users fill that row
 * at the same moment, the second one then gets a row of his own, as he does below the list.
 */
export function fillLastRows(context: InstructionContext): void {
  const { steps } = context;
  if (steps.some(movesCells)) return;
  for (const step of steps) {
    if (step.t !== SheetOp.UpdateCells || step.sideEffect) continue;
    const [sheet, first, , last] = step.path;
    const { sheetData, sheetProtection } = context.before.worksheet[sheet]!;
    const fields = new EditedField(context, ["worksheet", sheet]);
    const lists = [
      ...fields.each<string>("autoFilter.ref"),
      ...fields.each<string>("tableParts.tablePart.*.table.ref"),
    ];
    for (const { range, parent: list } of sheetProtection?.sheet || first !== last ? [] : lists) {
      const [, top, left, bottom, right] = range ?? [];
      const isIn =
        range && first === bottom && containsSpan(spanOf(range, ShiftAxis.X), spanOf(step.path, ShiftAxis.X));
      if (!isIn || list.value.totalsRowCount || hasData(sheetData, [first, left!, first, right!])) continue;
      // The only row of a table is one that it always has.
      if (!hasData(sheetData, [top! + 1, left!, first, right!])) continue;
      for (const ref of [list.at("ref"), ...list.each("autoFilter.ref")]) ref.setAnew(ref.value);
    }
  }
}

/** Where tables are that these steps have let take in rows below them, or have inserted some into, and their lines without these and with them. */
function grownTables(
  model: SpreadsheetModel,
  steps: readonly EditInstruction[],
): (readonly [area: RangePath, lists: readonly ResizedList[]])[] {
  const grown = grownLists(steps).flatMap(([path, count]) => {
    const [sheet, top, left, bottom] = path;
    const found = tablesAndPivotTablesOf(model, sheet).find(({ path }) => path[1] === top && path[2] === left);
    const old = withSpan(path, ShiftAxis.Y, [top, bottom - count]);
    return found?.table ? [[old, linesOf(old, found.table, found.path[3] - old[3])] as const] : [];
  });
  const inserted = steps.flatMap((step, at) => {
    const path = step.t === SheetOp.InsertCells && step.md === ShiftAxis.Y ? step.path : null;
    const now = steps.slice(at + 1).reduce((place, next) => place && cellsAfterStep(place, next), path);
    return now ? [[now, tablesWith(model, now)] as const] : [];
  });
  return [...grown, ...inserted];
}
