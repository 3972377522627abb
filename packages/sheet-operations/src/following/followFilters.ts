import { SheetOp } from "@zorvy/instructions";
import { type RangePath, ShiftAxis, spanOf, tearsRange, withSpan } from "@zorvy/ranges";
import { cloneFrom, type PartNode } from "@zorvy/workbook";
import { filteredRows } from "../lines/filteredRows.ts";
import type { CellChange, ChangeOfCells } from "./Change.ts";
import { Site } from "./EditedField.ts";

type FilterSite = Site<PartNode<"s:CT_AutoFilter">>;
type SortSite = Site<PartNode<"s:CT_SortState">>;

/** The filter of a sheet or of one of its custom views. It goes with its header, and then hides no rows any more. */
export function followFilter(site: FilterSite, { cells }: ChangeOfCells): void {
  const path = site.at("ref").range;
  if (!path || (cells.shift && tearsRange(path, cells.shift))) return;
  const rows = spanOf(path, ShiftAxis.Y);
  const next = cells.place(path);
  const hasHeader = !cells.shift || cells.place(withSpan(path, ShiftAxis.Y, [rows[0], rows[0]]));
  const isOfSheet = site.path.length === 3;
  if (isOfSheet && (!hasHeader || next?.[0] !== site.sheet)) showFilteredRows(site, path);
  if (!next || !hasHeader) {
    site.set(isOfSheet ? ({} as never) : undefined);
    return;
  }
  moveFilter(site, next, cells);
  carry(site, next[0]);
}

/** Gives a filter another range. Its conditions stay with their columns. */
export function moveFilter(site: FilterSite, next: RangePath, cells: CellChange): void {
  const path = site.at("ref").range;
  if (!path) return;
  const left = spanOf(path, ShiftAxis.X)[0];
  for (const colId of cells.shift?.md === ShiftAxis.X ? site.each<number>("filterColumn.*.colId") : []) {
    const column = cells.place(withSpan(path, ShiftAxis.X, [left + colId.value, left + colId.value]));
    if (column) colId.set(spanOf(column, ShiftAxis.X)[0] - spanOf(next, ShiftAxis.X)[0]);
    else {
      // Where other conditions are left, they may be what hides a row.
      if (site.value.filterColumn.length === 1 && !site.path.includes("customSheetViews")) showFilteredRows(site, path);
      colId.parent.remove();
    }
  }
  site.at("ref").setRange(next);
  if (moveSortState(site.at("sortState"), cells) === null) site.at("sortState").set({});
}

/** Shows the rows of a range that a filter hides. */
export function showFilteredRows({ context, sheet }: Site, path: RangePath): void {
  for (const [first, last] of filteredRows(context.worksheet(sheet), spanOf(path, ShiftAxis.Y))) {
    context.add({ t: SheetOp.UpdateRows, path: [sheet, first, -1, last, -1], props: [["hidden", null]] });
  }
}

/** The last sorting of a sheet. */
export function followSortState(site: SortSite, { cells }: ChangeOfCells): void {
  const next = moveSortState(site, cells);
  if (next) carry(site, next[0]);
  else if (next === null) site.set({} as never);
}

/** Answers where the sorted cells are afterwards, or null if they or all the keys are gone: then the caller removes it. */
export function moveSortState(site: SortSite, cells: CellChange): RangePath | null | undefined {
  const path = site.at("ref").range;
  if (!path || (cells.shift && tearsRange(path, cells.shift))) return undefined;
  const next = cells.place(path);
  if (!next) return null;
  if (next === path) return undefined;
  const keys = site.each<string>("sortCondition.*.ref");
  for (const ref of keys) {
    const key = ref.range && cells.place(ref.range);
    if (key) ref.setRange(key);
    else ref.parent.remove();
  }
  site.at("ref").setRange(next);
  return keys.length && !site.value.sortCondition.length ? null : next;
}

/** A sheet has one filter and one sorting, and keeps its own when it is brought another. */
function carry(site: Site, sheet: number): void {
  if (sheet === site.sheet) return;
  const target = new Site(site.context, site.path.with(1, sheet));
  if (!target.value.ref) target.set(cloneFrom(site.value));
  site.set({});
}
