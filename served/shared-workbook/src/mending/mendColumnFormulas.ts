import { LOST_REFERENCE, shiftFormulaRelative } from "@zorvy/formulas";
import { formulaTextAt } from "@zorvy/instructions";
import type { RangePath } from "@zorvy/ranges";
import { EditedField, type InstructionContext, type TableNode } from "@zorvy/sheet-operations";
import { isAlikeButForRanges } from "../rebasing/fitFormulas.ts";

export interface PlacedTable {
  readonly path: RangePath;
  readonly table: TableNode;
  /** Which of its sheet's tables it is. */
  readonly index: number;
}

/**
 * The formula of a table's column is the one of its first row. When another user has inserted or deleted that row, or
 * what the formula reads there, it is what a cell of the column says, or the `old` table if none has it any more.
 */
export function mendColumnFormulas(
  context: InstructionContext,
  placed: PlacedTable,
  old: PlacedTable | undefined,
): void {
  const [sheet, , left, bottom] = placed.path;
  const [first, last] = [firstRowOf(placed), bottom - (placed.table.totalsRowCount ?? 0)];
  const columns = columnsOf(placed);
  const former = old && columnsOf(old).length === columns.length && old.path[2] === left ? old : undefined;
  const { sheetData } = context.worksheet(sheet);
  for (const [at, { calculatedColumnFormula }] of columns.entries()) {
    const text = calculatedColumnFormula?.v_;
    if (!text) continue;
    const inFirst = (other: string | undefined, row: number) =>
      other && shiftFormulaRelative(other, [row, 0], [first, 0]);
    const before = former && inFirst(columnsOf(former)[at]?.calculatedColumnFormula?.v_, firstRowOf(former));
    if (text === before) continue;
    const others: (string | undefined)[] = [];
    for (let row = first; row <= last && !others.includes(text); row++)
      others.push(inFirst(formulaTextAt(sheetData, row, left + at), row));
    if (others.includes(text)) continue;
    const next = [...others, before].find(
      (other) => other && !other.includes(LOST_REFERENCE) && isAlikeButForRanges(other, text),
    );
    const path = ["worksheet", sheet, "tableParts", "tablePart", placed.index, "table", "tableColumns", "tableColumn"];
    if (next) new EditedField(context, [...path, at, "calculatedColumnFormula", "v_"]).set(next);
  }
}

function columnsOf({ table }: PlacedTable) {
  return table.tableColumns?.tableColumn ?? [];
}

function firstRowOf({ path, table }: PlacedTable): number {
  return path[1] + (table.headerRowCount ?? 1);
}
