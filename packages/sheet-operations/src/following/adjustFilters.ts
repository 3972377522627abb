import { SheetOp } from "@zorvy/instructions";
import { type RangePath, ShiftAxis, spanOf, splitsRange, withSpan } from "@zorvy/ranges";
import { cloneFrom, type PartNode } from "@zorvy/workbook";
import { expandOutlineGroups } from "../lines/expandOutlineGroups.ts";
import { rowsHiddenByFilter } from "../lines/filteredRows.ts";
import { EditedField } from "./EditedField.ts";
import { filterNameOf, nameFilterRange } from "./nameFilterRange.ts";
import type { CellMovement, CellMovementChange } from "./ReferenceChange.ts";

type EditedFilter = EditedField<PartNode<"s:CT_AutoFilter">>;
type EditedSortState = EditedField<PartNode<"s:CT_SortState">>;

/**
 * Updates the filter of a sheet or of one of its custom views. It moves with its header row, and then no longer hides
 * rows.
 */
export function adjustFilter(edited: EditedFilter, { cells }: CellMovementChange): void {
  const path = edited.at("ref").range;
  if (!path) return;
  const isOfSheet = edited.path.length === 3;
  const isNamed = isOfSheet && !!filterNameOf(edited.context, edited.sheet);
  if (cells.shift && splitsRange(path, cells.shift)) {
    if (isNamed) nameFilterRange(edited.context, edited.sheet);
    return;
  }
  const rows = spanOf(path, ShiftAxis.Y);
  const next = cells.place(path);
  const hasHeader = !cells.shift || cells.place(withSpan(path, ShiftAxis.Y, [rows[0], rows[0]]));
  if (isOfSheet && (!hasHeader || isMovedWithoutRows(path, next, cells))) showFilteredRows(edited, path);
  if (next && hasHeader) {
    moveFilter(edited, next, cells);
    carry(edited, next[0]);
  } else edited.set(isOfSheet ? ({} as never) : undefined);
  if (isNamed)
    for (const sheet of new Set([edited.sheet, next?.[0] ?? edited.sheet])) nameFilterRange(edited.context, sheet);
}

/** Changes the range of a filter. Its conditions stay with their columns. */
export function moveFilter(edited: EditedFilter, next: RangePath, cells: CellMovement): void {
  const path = edited.at("ref").range;
  if (!path) return;
  const left = spanOf(path, ShiftAxis.X)[0];
  for (const colId of cells.shift?.md === ShiftAxis.X ? edited.each<number>("filterColumn.*.colId") : []) {
    const column = cells.place(withSpan(path, ShiftAxis.X, [left + colId.value, left + colId.value]));
    if (column) colId.set(spanOf(column, ShiftAxis.X)[0] - spanOf(next, ShiftAxis.X)[0]);
    else {
      // Only if no other conditions remain, which could also hide the rows.
      if (edited.value.filterColumn.length === 1 && !edited.path.includes("customSheetViews"))
        showFilteredRows(edited, path);
      colId.parent.remove();
    }
  }
  edited.at("ref").setRange(next);
  if (moveSortState(edited.at("sortState"), cells) === null) edited.at("sortState").set({});
}

/**
 * Whether a filter is moved without its rows. Its hidden rows have to be shown then, because the filter can't show them
 * later.
 */
export function isMovedWithoutRows(path: RangePath, next: RangePath | null, { shift }: CellMovement): boolean {
  return next?.[0] !== path[0] || (!shift && next[1] !== path[1]);
}

/** Shows the filtered-out rows of a range. */
export function showFilteredRows({ context, sheet }: EditedField, path: RangePath): void {
  const filtered = rowsHiddenByFilter(context.worksheet(sheet), spanOf(path, ShiftAxis.Y));
  for (const [first, last] of filtered) {
    context.add({
      t: SheetOp.UpdateRows,
      path: [sheet, first, -1, last, -1],
      props: [["hidden", null]],
    });
  }
  expandOutlineGroups(context, sheet, "rows", filtered);
}

/** Updates the sort state of a sheet. */
export function adjustSortState(edited: EditedSortState, { cells }: CellMovementChange): void {
  const next = moveSortState(edited, cells);
  if (next) carry(edited, next[0]);
  else if (next === null) edited.set({} as never);
}

/**
 * Returns the new position of the sorted cells, `undefined` if they don't move, or `null` if the caller has to remove
 * the sort state, because the cells or all keys are deleted.
 */
export function moveSortState(edited: EditedSortState, cells: CellMovement): RangePath | null | undefined {
  const path = edited.at("ref").range;
  if (!path || (cells.shift && splitsRange(path, cells.shift))) return undefined;
  const next = cells.place(path);
  if (!next) return null;
  if (next === path) return undefined;
  const keys = edited.each<string>("sortCondition.*.ref");
  for (const ref of keys) {
    const key = ref.range && cells.place(ref.range);
    if (key) ref.setRange(key);
    else ref.parent.remove();
  }
  edited.at("ref").setRange(next);
  return keys.length && !edited.value.sortCondition.length ? null : next;
}

/** Moves a filter or sort state to another sheet, unless that has its own. */
function carry(edited: EditedField, sheet: number): void {
  if (sheet === edited.sheet) return;
  const target = new EditedField(edited.context, edited.path.with(1, sheet));
  if (!target.value.ref) target.set(cloneFrom(edited.value));
  edited.set({});
}
