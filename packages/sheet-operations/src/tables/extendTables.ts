import { extractFormulaPaths, isFormulaText, translateFormula } from "@zorvy/formulas";
import { SheetOp } from "@zorvy/instructions";
import {
  type CellPath,
  containsCell,
  containsSpan,
  fromA1Text,
  intersectRanges,
  isSingleCell,
  isWholeRows,
  lastRowOrColumn,
  limitRangeToGrid,
  type Range,
  type RangePath,
  rangeOf,
  ShiftAxis,
  type Span,
  spanOf,
  subtractRanges,
  withSpan,
} from "@zorvy/ranges";
import { CellStore, inheritedStyleAt, type SpreadsheetModel, type WorksheetNode } from "@zorvy/workbook";
import { findArrayFormulas } from "../areas/findArrayFormulas.ts";
import { hasData } from "../areas/growToData.ts";
import { mergeIndexOf } from "../areas/mergeIndexOf.ts";
import { rangeWithoutTotal } from "../areas/subtotals.ts";
import { type TableNode, tablesAndPivotTablesOf } from "../areas/tablesAndPivotTablesOf.ts";
import { endsWithTotal, isTotalLabel } from "../areas/totalLines.ts";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { ruleFields } from "../following/adjustRule.ts";
import { EditedField } from "../following/EditedField.ts";
import { filterNameOf, nameFilterRange } from "../following/nameFilterRange.ts";
import { type ResizedList, resizeLists } from "../following/resizeLists.ts";
import { rangesOfRule, setRuleRanges } from "../following/ruleRanges.ts";
import { isSingleCellName } from "../references/cellsOfReference.ts";
import { styleAt } from "../styles/cellFormat.ts";
import { fillTableColumns } from "./fillTableColumns.ts";
import { isTotal } from "./isTotal.ts";

/** A table, or the range of the sheet's filter, with empty rows right below it. */
interface ExtensibleList {
  readonly path: RangePath;
  readonly table?: TableNode;
  /** The number of rows below the list whose cells are empty in its columns, up to the end of the requested range. */
  readonly freeRows: number;
}

/**
 * Extends a table by the empty row below it when an entry is about to be typed there. To be called before the text is
 * written, because the new row gets the formatting, rules and formulas of the last row, and the text is read in that
 * format. A total below a table isn't added to it. The sheet's filter is extended in the same way.
 */
export function extendTableForText(context: InstructionContext, [sheet, row, col]: CellPath, text: string): void {
  if (!text.trim() || isTotalLabel(text) || (isFormulaText(text) && readsRanges(context, sheet, text))) return;
  const [open] = findExtensibleLists(context, [sheet, row, col, row, col]);
  if (!open) {
    fillBlankRow(context, [sheet, row, col]);
    return;
  }
  extendList(context, open, 1);
  const added = rowsBelow(open.path, 1);
  if (open.table) {
    copyFormattingAndRules(context, lastRowOf(open.path), added);
    fillTableColumns(context, added);
  }
  extendOverNewEntries(context, added);
}

/**
 * To be called before values are written into a range. The returned function must be called afterwards: it extends
 * tables and the sheet's filter by the rows below them that were empty and now have data.
 */
export function trackTableExtensions(context: InstructionContext, path: RangePath): () => void {
  const watched = findExtensibleLists(context, path).filter(({ path: own, table }) => {
    // A pasted range that is wider than the table isn't a row of it, unless it covers whole rows of the sheet.
    return !table || isWholeRows(rangeOf(path)) || containsSpan(spanOf(own, ShiftAxis.X), spanOf(path, ShiftAxis.X));
  });
  return () => {
    for (const { path: old, table, freeRows } of watched) {
      // Cutting may have moved the table or added merged cells.
      const now = findExtensibleLists(context, path, true).find((open) => open.table?.id === table?.id);
      if (now?.path.join() !== old.join()) continue;
      const count = countEntries(context, old, Math.min(freeRows, now.freeRows), true);
      if (!count) continue;
      extendList(context, now, count);
      const added = rowsBelow(old, count);
      if (table) {
        copyFormatting(context, lastRowOf(old), added);
        fillEntries(context, added);
      }
      extendOverNewEntries(context, added);
    }
  };
}

/** Extends a list by the rows of a range right below it that have data. */
function extendOverEntries(context: InstructionContext, below: RangePath): void {
  const [open] = findExtensibleLists(context, below, true);
  const count = open ? countEntries(context, open.path, open.freeRows) : 0;
  if (open && count) extendOverRows(context, open, count);
}

/**
 * To be called after a list was extended. Also adds the rows right below it that were written since the workbook was
 * opened, while there was still a gap between them and the list.
 */
function extendOverNewEntries(context: InstructionContext, [sheet, , left, bottom, right]: RangePath): void {
  const { newEntries = [] } = context.host;
  const ofList = newEntries.filter((path) => {
    return path[0] === sheet && containsSpan([left, right], spanOf(path, ShiftAxis.X));
  });
  const { sheetData } = context.worksheet(sheet);
  const isNew = (row: number) => {
    let isNew = false;
    sheetData.walk([row, left, row, right], (_, col) => {
      if (sheetData.isFormatOnlyAt(row, col)) return false;
      isNew = ofList.some((path) => containsCell(rangeOf(path), row, col));
      return !isNew;
    });
    return isNew;
  };
  let last = bottom;
  while (isNew(last + 1)) last++;
  if (last > bottom) extendOverEntries(context, [sheet, bottom + 1, left, last, right]);
}

/**
 * Extends a list by the given number of rows below it, which already have data. They get the same formatting, rules and
 * formulas as rows that are typed there.
 */
function extendOverRows(
  context: InstructionContext,
  list: Pick<ExtensibleList, "path" | "table">,
  count: number,
): void {
  extendList(context, list, count);
  if (!list.table) return;
  const added = rowsBelow(list.path, count);
  copyFormattingAndRules(context, lastRowOf(list.path), added, true);
  fillEntries(context, added);
}

/** Writes the formulas of the table columns into new rows of a table. Empty rows get them with their first entry. */
function fillEntries(context: InstructionContext, [sheet, first, left, last, right]: RangePath): void {
  const isEntry = (row: number) => hasData(context.worksheet(sheet).sheetData, [row, left, row, right]);
  for (let row = first; row <= last; row++) {
    const start = row;
    while (row <= last && isEntry(row)) row++;
    if (row > start) fillTableColumns(context, [sheet, start, left, row - 1, right]);
  }
}

/**
 * Returns by how many of the possible rows below a list it is extended. With `hasGaps`, empty rows between entries are
 * included.
 */
function countEntries(
  { model }: Pick<InstructionContext, "model">,
  [sheet, top, left, bottom, right]: RangePath,
  freeRows: number,
  hasGaps = false,
): number {
  const { sheetData } = model.worksheet[sheet]!;
  const last = Math.min(bottom + freeRows, sheetData.usedArea?.[2] ?? 0);
  let count = 0;
  for (let row = bottom + 1; row <= last; row++) {
    const isFilled = hasData(sheetData, [row, left, row, right]);
    const isEnd = () =>
      endsWithTotal(model, sheet, [top, left, row, right]) || hasTotal(model, [sheet, row, left, row, right]);
    if (isFilled ? isEnd() : !hasGaps) break;
    if (isFilled) count = row - bottom;
  }
  return count;
}

function hasTotal(model: SpreadsheetModel, [sheet, ...range]: RangePath): boolean {
  let has = false;
  model.worksheet[sheet]!.sheetData.walk(range, (row, col) => {
    has = isTotal(model, [sheet, row, col]);
    return has;
  });
  return has;
}

/**
 * Restores an empty row of a table, whose cells may have been cut: it gets the formulas of the table columns, and the
 * formatting and rules of the nearest row with data.
 */
function fillBlankRow(context: InstructionContext, [sheet, row, col]: CellPath): void {
  const { sheetData } = context.worksheet(sheet);
  for (const { path, table } of tablesAndPivotTablesOf(context.model, sheet)) {
    const { headerRowCount = 1, totalsRowCount = 0 } = table ?? {};
    const [, top, left, bottom, right] = path;
    const [first, last] = [top + headerRowCount, bottom - totalsRowCount];
    const isEntry = (row: number) => hasData(sheetData, [row, left, row, right]);
    if (!table || row < first || row > last || col < left || col > right || isEntry(row)) continue;
    const rowAt = (at: number) => withSpan(path, ShiftAxis.Y, [at, at]);
    if (!hasOwnFormatting(context.worksheet(sheet), rangeOf(rowAt(row)))) {
      let [above, below] = [row - 1, row + 1];
      while (above >= first && !isEntry(above)) above--;
      while (below <= last && !isEntry(below)) below++;
      const nearest = above >= first ? above : below;
      if (nearest <= last) copyFormattingAndRules(context, rowAt(nearest), rowAt(row));
    }
    fillTableColumns(context, rowAt(row));
  }
}

/** The lists of a sheet that can be extended: tables without a total row, and the range of the sheet's filter. */
export function extensibleListsIn(model: SpreadsheetModel, sheet: number): Pick<ExtensibleList, "path" | "table">[] {
  if (model.worksheet[sheet]!.sheetProtection?.sheet) return [];
  const tables = tablesAndPivotTablesOf(model, sheet).filter(({ table }) => table && !table.totalsRowCount);
  const filter = fromA1Text(model.worksheet[sheet]!.autoFilter.ref ?? "");
  return filter ? [...tables, { path: [sheet, ...limitRangeToGrid(filter)] }] : tables;
}

/**
 * Returns the range of the sheet's own filter, up to the end of its list. Other programs may write rows below a filter
 * without extending it. A filter that was created for only some rows keeps its range.
 */
export function findWholeFilterRange(model: SpreadsheetModel, sheet: number): Range | undefined {
  const { sheetData, autoFilter } = model.worksheet[sheet]!;
  const stored = fromA1Text(autoFilter.ref ?? "");
  if (!stored) return undefined;
  const range = limitRangeToGrid(stored);
  const [top, left, bottom, right] = range;
  const used = sheetData.usedArea?.[2] ?? 0;
  if (autoFilter.isPartial || bottom >= used || !hasData(sheetData, [bottom + 1, left, bottom + 1, right]))
    return range;
  if (rangeWithoutTotal(model, sheet, range)[2] < bottom) return range;
  const lists = findExtensibleLists({ model }, [sheet, bottom + 1, left, used, right], true);
  const filter = lists.find(({ table }) => !table);
  return filter ? [top, left, bottom + countEntries({ model }, filter.path, filter.freeRows), right] : range;
}

/** Extends the sheet's own filter to the end of its list. Call this before the filter is used. */
export function extendFilter(context: InstructionContext, sheet: number): void {
  const stored = fromA1Text(context.worksheet(sheet).autoFilter.ref ?? "");
  const count = stored ? findWholeFilterRange(context.model, sheet)![2] - limitRangeToGrid(stored)[2] : 0;
  if (stored && count) extendList(context, { path: [sheet, ...limitRangeToGrid(stored)] }, count);
}

/** The lists that could be extended by rows of a range. With `isWritten`, these rows may already have data. */
function findExtensibleLists(
  { model }: Pick<InstructionContext, "model">,
  path: RangePath,
  isWritten = false,
): ExtensibleList[] {
  const [sheet] = path;
  const worksheet = model.worksheet[sheet]!;
  const all = tablesAndPivotTablesOf(model, sheet);
  const lists = extensibleListsIn(model, sheet);
  const filter = lists.find(({ table }) => !table)?.path;
  return lists.flatMap(({ path: own, table }): ExtensibleList[] => {
    const last = Math.min(spanOf(path, ShiftAxis.Y)[1], lastRowOrColumn(ShiftAxis.Y));
    if (last <= own[3]) return [];
    const below = rangeOf(rowsBelow(own, last - own[3]));
    if (!intersectRanges([below[0], below[1], below[0], below[3]], rangeOf(path))) return [];
    const obstacles = [
      ...(filter ? [rangeOf(filter)] : []),
      ...all.map((other) => rangeOf(other.path)),
      ...mergeIndexOf(worksheet)
        .search(below)
        .map(({ range }) => range),
      ...findArrayFormulas(model, [sheet, ...below])
        .map(({ range }) => range)
        .filter((range) => !isSingleCell(range)),
    ];
    let end = last;
    for (const obstacle of obstacles) if (intersectRanges(obstacle, below)) end = Math.min(end, obstacle[0] - 1);
    if (!isWritten) {
      worksheet.sheetData.walk(below, (row, col) => {
        if (worksheet.sheetData.isFormatOnlyAt(row, col)) return false;
        end = Math.min(end, row - 1);
        return true;
      });
    }
    return end > own[3] ? [{ path: own, table, freeRows: end - own[3] }] : [];
  });
}

/**
 * Extends a list by `count` rows, and with it the references that read the whole list. A negative `count`
 * removes its last rows.
 */
export function extendList(
  context: InstructionContext,
  { path, table }: Pick<ExtensibleList, "path" | "table">,
  count: number,
): void {
  const [sheet, top, , bottom] = path;
  const next = withSpan(path, ShiftAxis.Y, [top, bottom + count]);
  if (!table) {
    new EditedField(context, ["worksheet", sheet, "autoFilter", "ref"]).setRange(next);
    // If two users extend the filter at the same time, both would add the defined name.
    if (filterNameOf(context, sheet)) nameFilterRange(context, sheet);
    return;
  }
  const index = context.worksheet(sheet).tableParts.tablePart.findIndex((part) => part.table === table);
  extendTableReferences(context, path, table, count);
  const edited = new EditedField<TableNode>(context, ["worksheet", sheet, "tableParts", "tablePart", index, "table"]);
  edited.at("ref").setRange(next);
  if (table.autoFilter?.ref) edited.at("autoFilter", "ref").setRange(next);
}

/** The tables that begin or end with inserted cells: their rows without and with the inserted ones. */
export function resizedTablesAt(model: SpreadsheetModel, inserted: RangePath): ResizedList[] {
  const [first, last] = spanOf(inserted, ShiftAxis.Y);
  return tablesAndPivotTablesOf(model, inserted[0]).flatMap(({ path, table }): ResizedList[] => {
    if (!table || !intersectRanges(rangeOf(path), rangeOf(inserted))) return [];
    const { headerRowCount = 1, totalsRowCount = 0 } = table;
    const [top, bottom] = [path[1] + headerRowCount, path[3] - totalsRowCount];
    const below: Span = [last + 1, bottom];
    if (first === top && last < bottom) return [[below, [first, bottom]]];
    const starts = last === bottom ? [top, path[1]] : [];
    return starts.map((start) => [
      [start, first - 1],
      [start, last],
    ]);
  });
}

/** Extends the references that read the whole table by `count` rows. */
function extendTableReferences(context: InstructionContext, path: RangePath, table: TableNode, count: number): void {
  resizeLists(context, path, ShiftAxis.Y, resizedTableRows(path, table, count));
}

/** The rows of a table before and after it is extended by `count` rows, with and without its header row. */
export function resizedTableRows(
  [, top, , bottom]: RangePath,
  { headerRowCount = 1 }: TableNode,
  count: number,
): ResizedList[] {
  return [top, top + headerRowCount].map((first) => [
    [first, bottom],
    [first, bottom + count],
  ]);
}

/**
 * Copies the formatting of a table row to the empty cells of the given rows, or with `areFilled` to all cells. Cells
 * with their own formatting keep it, but formatting that is only inherited from a column or row is replaced.
 */
function copyFormatting(
  context: InstructionContext,
  [sheet, from, left, , right]: RangePath,
  [, first, , last]: RangePath,
  areFilled = false,
): void {
  const worksheet = context.worksheet(sheet);
  const cells = new CellStore();
  for (let col = left; col <= right; col++) {
    const style = styleAt(worksheet, from, col);
    for (let row = first; row <= last; row++) {
      const own = styleAt(worksheet, row, col);
      if (
        hasOwnFormatting(worksheet, [row, col, row, col]) ||
        own === style ||
        (!areFilled && hasData(worksheet.sheetData, [row, col, row, col]))
      )
        continue;
      cells.setCell(row, col, { ...worksheet.sheetData.cell(row, col), s: style });
    }
  }
  const area = cells.usedArea;
  if (area) context.add({ t: SheetOp.UpdateCells, path: [sheet, ...area], rows: cells, sparse: true });
}

/** Copies the formatting and the rules of one table row to other rows, but not its values. */
function copyFormattingAndRules(context: InstructionContext, from: RangePath, to: RangePath, areFilled = false): void {
  copyFormatting(context, from, to, areFilled);

  const fields = new EditedField(context, ["worksheet", from[0]]);
  const { format, extendedFormat, validation, extendedValidation } = ruleFields;
  for (const forms of [
    [format, extendedFormat],
    [validation, extendedValidation],
  ]) {
    // A cell can have only one validation.
    const taken = forms.flatMap((form) => fields.each(form.pattern).flatMap((rule) => rangesOfRule(rule, form)));
    for (const form of forms) {
      for (const rule of fields.each(form.pattern)) {
        const ranges = rangesOfRule(rule, form);
        const landed = ranges.flatMap((range) => {
          const common = intersectRanges(range, rangeOf(from));
          return common ? [[to[1], common[1], to[3], common[3]] as const] : [];
        });
        const free = subtractRanges(landed, form === validation || form === extendedValidation ? taken : ranges);
        if (free.length) setRuleRanges(rule, form, [...ranges, ...free]);
      }
    }
  }
}

/** Whether any cell of a range has formatting of its own, which it doesn't inherit from its column or row. */
function hasOwnFormatting(worksheet: WorksheetNode, range: Range): boolean {
  let has = false;
  worksheet.sheetData.walk(range, (row, col) => {
    const own = styleAt(worksheet, row, col);
    return (has = own !== 0 && own !== inheritedStyleAt(worksheet, row, col));
  });
  return has;
}

function lastRowOf(path: RangePath): RangePath {
  return withSpan(path, ShiftAxis.Y, [path[3], path[3]]);
}

function rowsBelow([sheet, , left, bottom, right]: RangePath, count: number): RangePath {
  return [sheet, bottom + 1, left, bottom + count, right];
}

/** Whether a formula reads a range of cells, like a total does, and not only single cells. */
function readsRanges({ model, host }: InstructionContext, sheet: number, text: string): boolean {
  return extractFormulaPaths(translateFormula(text.slice(1), host.locale, "en")).some((reference) => {
    if (reference.kind === "name") return !isSingleCellName(model, sheet, reference.name);
    return reference.kind !== "range" || !isSingleCell(reference.path);
  });
}
