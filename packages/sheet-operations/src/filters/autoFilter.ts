import { SheetOp } from "@zorvy/instructions";
import {
  type CellPath,
  containsCell,
  fromA1Text,
  limitRangeToGrid,
  type Range,
  type RangePath,
  rangeOf,
  toA1Text,
} from "@zorvy/ranges";
import { ok, type Result } from "@zorvy/utils";
import { type CellNode, CellStore, type PartNode } from "@zorvy/workbook";
import { intersectsTable } from "../areas/tablesAndPivotTablesOf.ts";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { refuse } from "../context/refuse.ts";
import { writeCells } from "../context/writeCells.ts";
import { EditedField } from "../following/EditedField.ts";
import { nameFilterRange } from "../following/nameFilterRange.ts";
import { styleWithFont } from "../formats/setFont.ts";
import { filterConditionsOf, hasFilterCondition } from "../lines/filteredRows.ts";
import { cellFormatOf, styleAt } from "../styles/cellFormat.ts";
import { extendFilter, findWholeFilterRange } from "../tables/extendTables.ts";
import { ColumnCells } from "./ColumnCells.ts";
import { DYNAMIC_DATES, dynamicPeriod } from "./dynamicPeriod.ts";
import {
  createValueFilters,
  type FilterColumnModel,
  type FilterColumnNode,
  listedValuesOf,
  toFilterColumn,
} from "./FilterColumnModel.ts";
import { rowTestOf } from "./rowTestOf.ts";
import { rowsBelowHeader, setVisibleRows } from "./setVisibleRows.ts";

/** Identifies a filter: that of a sheet, or of one of its tables. */
export interface FilterLocation {
  readonly sheet: number;
  readonly tableIndex?: number;
}

type EditedFilter = EditedField<PartNode<"s:CT_AutoFilter"> | undefined>;

/**
 * Creates a filter, which replaces the sheet's previous one, and makes its header bold. A range that begins in a table
 * uses the table's filter. With `filterValuePath`, only rows with the same value as this cell stay visible.
 */
export function createAutoFilter(
  context: InstructionContext,
  path: RangePath,
  filterValuePath?: CellPath,
): Result<FilterLocation, "filter-meets-table" | "table-without-header"> {
  const [sheet] = path;
  const selected = limitRangeToGrid(rangeOf(path));
  const tableIndex = context.worksheet(sheet).tableParts.tablePart.findIndex(({ table }) => {
    const range = fromA1Text(table?.ref ?? "");
    return range && containsCell(range, selected[0], selected[1]);
  });
  const place = tableIndex < 0 ? { sheet } : { sheet, tableIndex };
  const filter = filterAt(context, place);
  if (tableIndex >= 0) {
    const { ref, headerRowCount, totalsRowCount = 0 } = filter.parent.value as PartNode<"s:CT_Table">;
    const [top, left, bottom, right] = fromA1Text(ref!)!;
    if (headerRowCount === 0) return refuse("table-without-header");
    if (!filter.value?.ref) filter.set({ ref: toA1Text([top, left, bottom - totalsRowCount, right]) } as never);
  } else {
    if (intersectsTable(context, path)) return refuse("filter-meets-table");
    clearAutoFilter(context, place);
    const ref = toA1Text(selected);
    filter.set({ ref } as never);
    // The user has selected only some rows of the list.
    if (findWholeFilterRange(context.model, sheet)![2] > selected[2]) filter.set({ ref, isPartial: true } as never);
    boldenHeader(context, sheet, selected);
    nameFilterRange(context, sheet);
  }

  if (filterValuePath) filterByCell(context, place, filterValuePath);
  return ok(place);
}

/** Shows only the rows with the same value as a cell below the header. */
export function filterByCell(context: InstructionContext, place: FilterLocation, [, row, col]: CellPath): void {
  const filter = wholeFilterAt(context, place);
  const range = rangeOfFilter(filter);
  if (!range || row <= range[0] || !containsCell(range, row, col)) return;
  const column = col - range[1];
  const textValues = new Set([cellsOf(filter, range, column).textAt(row)]);
  applyFilterColumn(context, place, { column, matchFilter: { textValues } });
}

/** Removes a filter and shows the rows that it hides. */
export function clearAutoFilter(context: InstructionContext, place: FilterLocation): void {
  const filter = filterAt(context, place);
  const range = rangeOfFilter(filter);
  const isOfSheet = place.tableIndex === undefined;
  if (!range) return;
  if (filterConditionsOf(filter.value).length) setVisibleRows(context, place.sheet, range, []);
  filter.set(undefined);
  if (!isOfSheet) return;
  unboldenHeader(context, place.sheet, range);
  nameFilterRange(context, place.sheet);
}

/** Marks the cells that become bold, so that cells that were bold before stay so after the filter is removed. */
function boldenHeader(context: InstructionContext, sheet: number, range: Range): void {
  restyleHeader(context, sheet, range, (cell, style) => {
    if (cellFormatOf(context.model.styleSheet, style).font.b) return undefined;
    return { ...cell, s: styleWithFont(context, style, { b: true }), isBoldByFilter: true };
  });
}

function unboldenHeader(context: InstructionContext, sheet: number, range: Range): void {
  restyleHeader(context, sheet, range, ({ isBoldByFilter, ...cell }, style) =>
    isBoldByFilter ? { ...cell, s: styleWithFont(context, style, { b: false }) } : undefined,
  );
}

function restyleHeader(
  context: InstructionContext,
  sheet: number,
  [top, left, , right]: Range,
  restyle: (cell: CellNode, style: number) => CellNode | undefined,
): void {
  const worksheet = context.worksheet(sheet);
  const restyled = new CellStore();
  worksheet.sheetData.walk([top, left, top, right], (row, col) => {
    if (worksheet.sheetData.isFormatOnlyAt(row, col)) return;
    const cell = restyle(worksheet.sheetData.cell(row, col)!, styleAt(worksheet, row, col));
    if (cell) restyled.setCell(row, col, cell);
  });
  writeCells(context, sheet, restyled);
}

/** Sets the conditions of a column, or removes them, and updates which rows are hidden. */
export function applyFilterColumn(context: InstructionContext, place: FilterLocation, model: FilterColumnModel): void {
  const filter = wholeFilterAt(context, place);
  const range = rangeOfFilter(filter);
  if (!range || model.column < 0 || model.column > range[3] - range[1]) return;
  const cells = cellsOf(filter, range, model.column);
  const column = toFilterColumn(
    context,
    asksForAutomaticColor(cells, model) ? { ...model, colorFilter: { isCell: false } } : model,
  );
  const before = filterConditionsOf(filter.value);
  const others = before.filter(({ colId }) => colId !== model.column);
  setFilterColumn(filter, withOneCondition(cells, column));
  setVisibleRows(filter.context, filter.sheet, range, [...others, column], before.length === 0);
}

/** Removes the conditions of all columns. */
export function clearFilterConditions(context: InstructionContext, place: FilterLocation): void {
  const filter = filterAt(context, place);
  const range = rangeOfFilter(filter);
  const conditions = filterConditionsOf(filter.value);
  if (!range || !conditions.length) return;
  for (const { colId } of conditions) setFilterColumn(filter, { colId } as FilterColumnNode);
  setVisibleRows(filter.context, filter.sheet, range, []);
}

/** Applies a filter again, after cells or the meaning of "today" have changed. */
export function reapplyFilter(context: InstructionContext, place: FilterLocation): void {
  const filter = wholeFilterAt(context, place);
  const range = rangeOfFilter(filter);
  if (!range || !filterConditionsOf(filter.value).length) return;
  for (const dynamic of filter.each<PartNode<"s:CT_DynamicFilter">>("filterColumn.*.dynamicFilter")) {
    const type = DYNAMIC_DATES.find((known) => known === dynamic.value.type);
    if (!type) continue;
    const { val, maxVal } = dynamicPeriod(context.model, type, context.host.now());
    dynamic.at("val").set(val);
    dynamic.at("maxVal").set(maxVal);
  }
  setVisibleRows(filter.context, filter.sheet, range, filterConditionsOf(filter.value));
}

/**
 * Whether black text should include text in the system's default colour. Users can't tell them apart, but other
 * programs do.
 */
function asksForAutomaticColor(cells: ColumnCells, { colorFilter }: FilterColumnModel): boolean {
  if (colorFilter?.isCell !== false || colorFilter.value !== "#000000") return false;
  for (let row = cells.rows[0]; row <= cells.rows[1]; row++) if (cells.hasAutomaticColor(row)) return true;
  return false;
}

/**
 * A file can't contain both a list of values and a condition for a column, so they are combined into a list of the
 * values that match both.
 */
function withOneCondition(cells: ColumnCells, column: FilterColumnNode): FilterColumnNode {
  if (!column.filters || !hasFilterCondition({ ...column, filters: undefined })) return column;
  const passes = rowTestOf(cells, column);
  const texts = new Set<string>();
  for (let row = cells.rows[0]; row <= cells.rows[1]; row++) if (passes(row)) texts.add(cells.textAt(row));
  return { colId: column.colId, filters: createValueFilters(texts) };
}

function setFilterColumn(filter: EditedFilter, column: FilterColumnNode): void {
  const former = filter.each<FilterColumnNode>("filterColumn.*").find(({ value }) => value.colId === column.colId);
  const { hiddenButton, showButton, filters } = former?.value ?? {};
  const isSameList = !!column.filters && !!filters && areSameFilters(column.filters, filters);
  const next = {
    ...column,
    ...(isSameList && { filters }),
    ...(hiddenButton && { hiddenButton }),
    ...(showButton === false && { showButton }),
  };
  if (!hasFilterCondition(column) && !hiddenButton && showButton !== false) former?.remove();
  else if (former) former.set(next);
  else {
    const columns = filter.value?.filterColumn ?? [];
    // Other programs expect the columns from left to right.
    const at = columns.filter(({ colId = 0 }) => colId < column.colId!).length;
    filter.context.add({ t: SheetOp.InsertElement, path: [...filter.path, "filterColumn", at], content: next });
  }
}

/** Ignores the order of the values. */
function areSameFilters(first: PartNode<"s:CT_Filters">, second: PartNode<"s:CT_Filters">): boolean {
  const [texts, others] = [listedValuesOf(first), listedValuesOf(second)];
  return (
    !first.dateGroupItem.length &&
    !second.dateGroupItem.length &&
    texts.size === others.size &&
    [...texts].every((text) => others.has(text))
  );
}

function cellsOf(filter: EditedFilter, range: Range, column: number): ColumnCells {
  return new ColumnCells(
    filter.context.model,
    filter.context.host,
    filter.sheet,
    range[1] + column,
    rowsBelowHeader(filter.context.worksheet(filter.sheet), range),
  );
}

function rangeOfFilter(filter: EditedFilter): Range | undefined {
  const range = fromA1Text(filter.value?.ref ?? "");
  return range && limitRangeToGrid(range);
}

/** Extends the filter to the end of its list first. */
function wholeFilterAt(context: InstructionContext, place: FilterLocation): EditedFilter {
  if (place.tableIndex === undefined) extendFilter(context, place.sheet);
  return filterAt(context, place);
}

function filterAt(context: InstructionContext, { sheet, tableIndex }: FilterLocation): EditedFilter {
  const table = tableIndex === undefined ? [] : ["tableParts", "tablePart", tableIndex, "table"];
  return new EditedField(context, ["worksheet", sheet, ...table, "autoFilter"]);
}
