import { movesCellsOffSheet, referenceTransformForShift, referenceTransformOf, SheetOp } from "@zorvy/instructions";
import {
  type CellShift,
  containsRange,
  fromA1Text,
  intersectRanges,
  isWholeColumns,
  isWholeRows,
  lastRowOrColumn,
  markWholeRowsAndColumns,
  type RangePath,
  rangeOf,
  ShiftAxis,
  shiftedRange,
  spanLength,
  spanOf,
  splitsRange,
  transformForDeletedRows,
  transformRangeForCellShift,
  withSpan,
} from "@zorvy/ranges";
import { ok, type Result } from "@zorvy/utils";
import { columnRecordAt, type SpreadsheetModel, type WorksheetNode } from "@zorvy/workbook";
import { findArrayFormulas } from "../areas/findArrayFormulas.ts";
import { type MergedRange, mergeIndexOf } from "../areas/mergeIndexOf.ts";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { refuse } from "../context/refuse.ts";
import { applyReferenceChange } from "../following/applyReferenceChange.ts";
import { type CellMovement, createCellMovementChange } from "../following/ReferenceChange.ts";
import { filterConditionsOf, filteredRows, unfilteredRows } from "../lines/filteredRows.ts";
import { updateLineProperties } from "../lines/updateLineProperties.ts";
import { keepMergedValues } from "../merges/keepMergedValues.ts";
import { copyStyles } from "../styles/copyStyles.ts";
import { fillTableColumns } from "../tables/fillTableColumns.ts";
import { isTotal } from "../tables/isTotal.ts";
import {
  breakTableReferences,
  deletesWholeTable,
  findEmptiedTableRows,
  type TableRefusal,
  tableRefusal,
} from "../tables/shiftTables.ts";
import { validationIndexOf } from "../validations/validationIndexOf.ts";
import { writeTableHeaders } from "../values/updateTableHeaders.ts";
import { detachFormulas } from "./detachFormulas.ts";
import { extendTotals } from "./extendTotals.ts";
import { keepInheritedStyles } from "./keepInheritedStyles.ts";

/** From this number of spans on, rewriting all formulas once is faster than adjusting them for each deletion. */
const MANY_RUNS = 8;

export type ShiftResult = Result<undefined, "pushes-cells-off" | "splits-array" | "tears-filter" | TableRefusal>;

/** The neighbour whose formats, sizes, conditional formats and validations apply to inserted cells. */
export type Neighbour = "before" | "after";

/** Inserts empty rows at the indexes `first` to `last`. */
export function insertRows(context: InstructionContext, sheet: number, first: number, last = first, like?: Neighbour) {
  return insertCells(context, [sheet, first, -1, last, -1], ShiftAxis.Y, like);
}

/** Inserts empty columns at the indexes `first` to `last`. */
export function insertColumns(
  context: InstructionContext,
  sheet: number,
  first: number,
  last = first,
  like?: Neighbour,
) {
  return insertCells(context, [sheet, -1, first, -1, last], ShiftAxis.X, like);
}

/** Deletes rows, except for filtered-out ones among them. */
export function deleteRows(context: InstructionContext, sheet: number, first: number, last = first): ShiftResult {
  const spans = unfilteredRows(context.worksheet(sheet), [first, last]);
  const shifts = spans.map(([top, bottom]) => shiftOf(SheetOp.DeleteCells, [sheet, top, -1, bottom, -1], ShiftAxis.Y));
  keepMergedValues(context, shifts);
  // Deleting a table, or inserting an empty row into it, has additional effects on formulas.
  const isPlain = (shift: CellShift) =>
    !findEmptiedTableRows(context, shift).length && !deletesWholeTable(context, shift);
  const putBack =
    spans.length >= MANY_RUNS && shifts.every(isPlain)
      ? detachFormulas(context, sheet, transformForDeletedRows(sheet, spans))
      : undefined;
  for (const shift of shifts.reverse()) {
    const result = deleteBand(context, shift);
    if (!result.ok) return result;
  }
  putBack?.();
  return ok();
}

export function deleteColumns(context: InstructionContext, sheet: number, first: number, last = first): ShiftResult {
  const shift = shiftOf(SheetOp.DeleteCells, [sheet, -1, first, -1, last], ShiftAxis.X);
  keepMergedValues(context, [shift]);
  return deleteBand(context, shift);
}

/** Inserts cells, and moves existing ones down or to the right. For whole rows and columns, `axis` has no effect. */
export function insertCells(
  context: InstructionContext,
  path: RangePath,
  axis: ShiftAxis,
  like: Neighbour = "before",
): ShiftResult {
  const shift = shiftOf(SheetOp.InsertCells, path, axis);
  const [first, last] = spanOf(shift.path, shift.md);
  const takesBefore = like === "before" || isAboveTotal(context.model, shift);
  const line = takesBefore ? first - 1 : last + 1;
  const pattern =
    line < 0 || line > lastRowOrColumn(shift.md) ? undefined : withSpan(shift.path, shift.md, [line, line]);
  const next = pattern && takesBefore ? withSpan(shift.path, shift.md, [last + 1, last + 1]) : undefined;
  const refusal = refusalOf(context, shift);
  if (refusal) return refuse(refusal);
  const hasValidation = pattern && validationIndexOf(context.worksheet(path[0])).intersects(rangeOf(pattern));
  shiftCells(context, shift, { pattern, next, hasValidation });
  if (pattern) {
    copyStyles(context, pattern, shift.path);
    joinGroup(context, pattern, shift);
  }
  writeTableHeaders(context, shift.path);
  fillTableColumns(context, shift.path);
  extendTotals(context, shift.path, shift.md);
  return ok();
}

/** Adds new rows or columns to the group of the neighbour that they are formatted like, so that they don't split it. */
function joinGroup(context: InstructionContext, pattern: RangePath, { path, md }: CellShift): void {
  const [sheet] = path;
  const worksheet = context.worksheet(sheet);
  const isOfRows = isWholeRows(rangeOf(path));
  if (!isOfRows && !isWholeColumns(rangeOf(path))) return;
  const recordOf = (line: number) =>
    isOfRows ? worksheet.sheetData.rowProperties(line) : columnRecordAt(worksheet, line);
  const levelOf = (line: number) => recordOf(line)?.outlineLevel || 0;
  const [first, last] = spanOf(path, md);
  const [model] = spanOf(pattern, md);
  // Next to a collapsed group, new rows or columns stay visible.
  const level = recordOf(model)?.hidden ? Math.min(levelOf(first - 1), levelOf(last + 1)) : levelOf(model);
  updateLineProperties(context, isOfRows ? SheetOp.UpdateRows : SheetOp.UpdateColumns, sheet, [first, last], (line) =>
    levelOf(line) === level ? undefined : [["outlineLevel", level || null]],
  );
}

/** Whether rows are inserted directly above a total. They are for data, so they aren't formatted like the total. */
function isAboveTotal(model: SpreadsheetModel, { path, md }: CellShift): boolean {
  if (md !== ShiftAxis.Y) return false;
  const [sheet] = path;
  const first = spanOf(path, md)[0];
  let isAbove = false;
  model.worksheet[sheet]!.sheetData.walk(rangeOf(withSpan(path, md, [first, first])), (row, col) => {
    isAbove = isTotal(model, [sheet, row, col]);
    return isAbove;
  });
  return isAbove;
}

/** Deletes cells, and moves the cells below up, or those to the right to the left. */
export function deleteCells(context: InstructionContext, path: RangePath, axis: ShiftAxis): ShiftResult {
  const shift = shiftOf(SheetOp.DeleteCells, path, axis);
  if (isWholeRows(rangeOf(shift.path))) return deleteRows(context, path[0], ...spanOf(shift.path, ShiftAxis.Y));
  keepMergedValues(context, [shift]);
  return deleteBand(context, shift);
}

function deleteBand(context: InstructionContext, shift: CellShift): ShiftResult {
  const refusal = refusalOf(context, shift);
  if (refusal) return refuse(refusal);
  let { path } = shift;
  const emptied = findEmptiedTableRows(context, shift);
  if (emptied.length) {
    // A table needs at least one data row, so it gets an empty one.
    const [first, last] = spanOf(path, ShiftAxis.Y);
    const inserted = insertCells(context, withSpan(path, ShiftAxis.Y, [first, first]), ShiftAxis.Y, "after");
    if (!inserted.ok) return inserted;
    for (const data of emptied) readBlankRow(context, data, first);
    path = withSpan(path, ShiftAxis.Y, [first + 1, Math.min(last + 1, lastRowOrColumn(ShiftAxis.Y))]);
  }
  shiftCells(context, { ...shift, path });
  return ok();
}

/** Makes references to the data of a table, which is about to be deleted, refer to the row that replaces it. */
function readBlankRow(context: InstructionContext, data: RangePath, row: number): void {
  const [top, bottom] = spanOf(data, ShiftAxis.Y);
  const leaving = withSpan(data, ShiftAxis.Y, [top + 1, bottom + 1]);
  const follow = (path: RangePath) =>
    path[0] === data[0] && containsRange(rangeOf(leaving), rangeOf(path))
      ? withSpan(path, ShiftAxis.Y, [row, row])
      : path;
  const reference = referenceTransformOf(context.model, follow);
  applyReferenceChange(context, { reference: (old, [sheet]) => reference(old, sheet) });
}

function shiftCells(
  context: InstructionContext,
  shift: CellShift,
  neighbours?: Pick<CellMovement, "pattern" | "next" | "hasValidation">,
): void {
  const place = (path: RangePath) => transformRangeForCellShift(path, shift);
  keepInheritedStyles(context, shift);
  breakTableReferences(context, shift);
  applyReferenceChange(
    context,
    createCellMovementChange(referenceTransformForShift(context.model, shift), {
      bounds: [shift.path],
      place,
      shift,
      ...neighbours,
    }),
  );
  context.add(shift);
}

function shiftOf(t: CellShift["t"], path: RangePath, axis: ShiftAxis): CellShift {
  const range = markWholeRowsAndColumns(rangeOf(path));
  const [top, bottom] = spanOf(path, ShiftAxis.Y);
  if (isWholeRows(range)) return { t, path: [path[0], top, -1, bottom, -1], md: ShiftAxis.Y };
  return { t, path: [path[0], ...range], md: isWholeColumns(range) ? ShiftAxis.X : axis };
}

/** Returns the merged ranges that inserting or deleting cells would split, because only some of their cells move. */
export function mergesSplitBy(
  worksheet: WorksheetNode,
  operation: "insert" | "delete",
  path: RangePath,
  axis: ShiftAxis,
): MergedRange[] {
  const shift = shiftOf(operation === "insert" ? SheetOp.InsertCells : SheetOp.DeleteCells, path, axis);
  const merges = mergeIndexOf(worksheet).search(rangeOf(shiftedRange(shift)));
  return merges.filter(({ range }) => splitsRange([path[0], ...range], shift));
}

/** Whether a shift would separate cells from their filtered-out rows, or columns from their filter buttons. */
function tearsFilteredRows(worksheet: WorksheetNode, shift: CellShift): boolean {
  if (isWholeRows(rangeOf(shift.path)) || isWholeColumns(rangeOf(shift.path))) return false;
  const moving = shiftedRange(shift);
  const filters = [worksheet.autoFilter, ...worksheet.tableParts.tablePart.map(({ table }) => table?.autoFilter)];
  return filters.some((filter) => {
    const range = filterConditionsOf(filter).length ? fromA1Text(filter?.ref ?? "") : undefined;
    const common = range && intersectRanges(range, rangeOf(moving));
    if (!common) return false;
    return shift.md === ShiftAxis.X
      ? splitsRange([shift.path[0], ...range], shift)
      : filteredRows(worksheet, [common[0], common[2]]).length > 0;
  });
}

function refusalOf(context: InstructionContext, shift: CellShift) {
  const [sheet] = shift.path;
  if (movesCellsOffSheet(context.worksheet(sheet).sheetData, shift)) return "pushes-cells-off";
  const splitsArray = findArrayFormulas(context.model, shiftedRange(shift)).some(({ range, isDynamic }) => {
    const path: RangePath = [sheet, ...range];
    const next = transformRangeForCellShift(path, shift);
    const isResized = next && spanLength(spanOf(next, shift.md)) !== spanLength(spanOf(path, shift.md));
    return !isDynamic && (isResized || splitsRange(path, shift));
  });
  if (splitsArray) return "splits-array";
  return (
    tableRefusal(context, shift) ?? (tearsFilteredRows(context.worksheet(sheet), shift) ? "tears-filter" : undefined)
  );
}
