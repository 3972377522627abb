import { shiftRuleFormula } from "@zorvy/formulas";
import { SheetOp } from "@zorvy/instructions";
import { boundingRange, type RangePath, ShiftAxis, spanLength, spanOf, withSpan } from "@zorvy/ranges";
import { isEqual, nextFreeNumberedName } from "@zorvy/utils";
import type { PartNode } from "@zorvy/workbook";
import type { TableNode } from "../areas/tablesAndPivotTablesOf.ts";
import { isMovedWithoutRows, moveFilter, moveSortState, showFilteredRows } from "./adjustFilters.ts";
import type { EditedField } from "./EditedField.ts";
import { fragmentRule } from "./fragmentRule.ts";
import {
  adjustFormulaText,
  type CellMovement,
  type CellMovementChange,
  type ReferenceChange,
} from "./ReferenceChange.ts";
import { removeUnusedSlicers } from "./removeUnusedSlicers.ts";

const COLUMNS = "tableColumns.tableColumn.*";

/**
 * Updates the formulas of a table after a change, and moves its range, columns, filter and sort state with its cells.
 */
export function adjustTable(part: EditedField<PartNode<"s:CT_TablePart">>, change: ReferenceChange): void {
  const table = part.at<TableNode>("table");
  const path = table.at("ref").range;
  if (!path) return;
  const { cells } = change;
  if (!cells) {
    for (const formula of table.each<string>(`${COLUMNS}.calculatedColumnFormula|totalsRowFormula.v_`)) {
      formula.set(adjustFormulaText(change, formula.value, [path[0], path[1], path[2]]));
    }
    return;
  }
  const next = cells.place(path);
  if (isMovedWithoutRows(path, next, cells)) showFilteredRows(table, path);
  if (!next) {
    part.remove();
    removeUnusedSlicers(part.context);
    return;
  }
  // A column that is inserted next to one with a formula doesn't get this formula.
  adjustColumnFormulas(table, path, next, { ...change, cells: { ...cells, pattern: undefined, next: undefined } });
  if (next === path) return;

  if (table.value.totalsRowCount && !cells.place(withSpan(path, ShiftAxis.Y, [path[3], path[3]]))) {
    table.at("totalsRowCount").set(undefined);
  }
  const lastOfData = next[3] - (table.value.totalsRowCount ?? 0);
  moveFilter(table.at("autoFilter"), withSpan(next, ShiftAxis.Y, [next[1], lastOfData]), cells);
  if (moveSortState(table.at("sortState"), cells) === null) table.at("sortState").set(undefined);
  adjustColumns(table, path, next, cells);
  table.at("ref").setRange(next);
  part.carryTo(next[0]);
}

/**
 * Updates the formulas that fill columns. They are relative to the first data row, which can be another row after the
 * change.
 */
function adjustColumnFormulas(
  table: EditedField<TableNode>,
  path: RangePath,
  next: RangePath,
  change: CellMovementChange,
): void {
  const { headerRowCount = 1, totalsRowCount = 0 } = table.value;
  /** Whether only some cells of the table were cut, so that the table stays where it is. */
  const isPartly = !change.cells.shift && next === path;
  for (const formula of table.each<string>(`${COLUMNS}.calculatedColumnFormula.v_`)) {
    const col = path[2] + (formula.path.at(-3) as number);
    const top = Math.min(path[1] + headerRowCount, path[3]);
    const ranges = [[top, col, Math.max(path[3] - totalsRowCount, top), col]] as const;
    const [fragment] = isPartly
      ? []
      : fragmentRule({ sheet: path[0], ranges, formulas: [formula.value] }, change, true);
    if (!fragment) formula.set(adjustFormulaText(ofColumn(change, [path[0], ...ranges[0]]), formula.value, [path[0]]));
    else {
      const [row, left] = boundingRange(fragment.ranges)!;
      formula.set(shiftRuleFormula(fragment.formulas[0]!, [row, left], [next[1] + headerRowCount, left]));
    }
  }
  for (const formula of table.each<string>(`${COLUMNS}.totalsRowFormula.v_`)) {
    formula.set(adjustFormulaText(change, formula.value, [path[0]], next[0]));
  }
}

/**
 * Returns the change for a formula that fills these `cells`. Cut cells take their own formulas along, so a relative
 * reference is only adjusted if the result is the same for all cells, and they stay.
 */
function ofColumn(change: CellMovementChange, cells: RangePath): ReferenceChange {
  const areStaying = isEqual(change.cells.place(cells), cells);
  const reference: ReferenceChange["reference"] = (old, home) => {
    if (old.kind !== "range" || old.path[0] < 0 || (old.absMap[0] && old.absMap[2])) return change.reference(old, home);
    const [top, left, bottom, right] = old.path;
    const end = old.absMap[2] ? bottom : bottom + cells[3] - cells[1];
    const next = areStaying ? change.reference({ ...old, path: [top, left, end, right] }, home) : old;
    if (next?.kind !== "range") return next;
    const [rows, columns] = [next.path[0] - top, next.path[1] - left];
    const isWhole = next.path[2] === end + rows && next.path[3] === right + columns;
    return isWhole ? { ...next, path: [top + rows, left + columns, bottom + rows, right + columns] } : old;
  };
  return { ...change, reference };
}

function adjustColumns(table: EditedField<TableNode>, path: RangePath, next: RangePath, { shift }: CellMovement): void {
  const growth = spanLength(spanOf(next, ShiftAxis.X)) - spanLength(spanOf(path, ShiftAxis.X));
  if (!shift || !growth) return;
  const columns = table.at<readonly PartNode<"s:CT_TableColumn">[]>("tableColumns", "tableColumn");
  const first = Math.max(spanOf(shift.path, ShiftAxis.X)[0] - path[2], 0);
  for (let index = Math.min(first - growth, columns.value.length) - 1; index >= first; index--)
    columns.at(index).remove();
  for (let index = first; index < first + growth; index++) addTableColumn(table, index);
}

/** Inserts a column with a free name. */
function addTableColumn(table: EditedField<TableNode>, index: number): void {
  const columns = table.at<readonly PartNode<"s:CT_TableColumn">[]>("tableColumns", "tableColumn");
  const id = Math.max(0, ...columns.value.map(({ id = 0 }) => id)) + 1;
  const name = nextFreeNumberedName(
    table.context.host.newNames.column,
    columns.value.map(({ name }) => name),
  );
  table.context.add({ t: SheetOp.InsertElement, path: [...columns.path, index], content: { id, name } });
}
