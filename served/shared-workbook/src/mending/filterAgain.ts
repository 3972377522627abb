import { cellsAfterStep, type EditInstruction } from "@zorvy/instructions";
import { fromA1Text, limitRangeToGrid, type Range, type RangePath, rangeOf } from "@zorvy/ranges";
import {
  conditionsOf,
  EditedField,
  type FilterColumnNode,
  filteredRows,
  InstructionContext,
  type SheetContext,
  setVisibleRows,
} from "@zorvy/sheet-operations";
import type { PartNode, SpreadsheetModel, WorksheetNode } from "@zorvy/workbook";

/**
 * What hides and shows the rows of a sheet as its filters want it, once an edit has been joined with those of other
 * users. The filters were right in the workbook `before`, from where the `steps` have led here. Rows that the user has
 * hidden himself stay so, unless a filter has had a condition on them. With `written` it only shows rows in which these
 * cells are, and hides none.
 */
export function filterAgain(
  host: SheetContext,
  sheet: number,
  before: SpreadsheetModel,
  after: SpreadsheetModel,
  steps: readonly EditInstruction[],
  written?: readonly RangePath[],
): readonly EditInstruction[] {
  const id = after.workbook.sheets.sheet[sheet]?.sheetId;
  const index = before.workbook.sheets.sheet.findIndex(({ sheetId }) => sheetId === id);
  const former = before.worksheet[index];
  const worksheet = after.worksheet[sheet];
  if (!former || !worksheet) return [];
  const context = new InstructionContext(after, host);
  const hidden = written && rowsHiddenFrom(worksheet, written);
  if (hidden?.size === 0) return [];
  removeDoubles(context, sheet);
  const [old, present] = [conditionsIn(former), conditionsIn(context.worksheet(sheet))];
  const setRows = ({ range, columns }: Conditions, mayBeSeen: (passes: boolean, isHidden: boolean) => boolean) =>
    setVisibleRows(context, sheet, range, columns, (passes, isHidden, row) =>
      !hidden || hidden.has(row) ? mayBeSeen(passes, isHidden) : !isHidden,
    );
  for (const [place, filter] of old) {
    const columns = present.has(place) ? undefined : columnsAfter(filter, index, steps);
    // Without one of its columns, nobody knows which rows a filter has hidden.
    if (columns) setRows({ ...filter, columns }, (passes, isHidden) => !passes || !isHidden || !columns.length);
  }
  for (const [place, filter] of present) if (old.has(place)) setRows(filter, (passes, isHidden) => passes || !isHidden);
  // A row may lie below the filters of two tables, and has to pass both.
  for (const filter of present.values()) setRows(filter, (passes, isHidden) => passes && !isHidden);
  return context.steps;
}

/** The rows of some cells that are hidden under a filter. */
function rowsHiddenFrom(worksheet: WorksheetNode, written: readonly RangePath[]): ReadonlySet<number> {
  const rows = new Set<number>();
  for (const path of written) {
    const [top, , bottom] = limitRangeToGrid(rangeOf(path));
    for (const [first, last] of filteredRows(worksheet, [top, bottom]))
      for (let row = first; row <= last; row++) rows.add(row);
  }
  return rows;
}

interface Conditions {
  readonly range: Range;
  readonly columns: readonly FilterColumnNode[];
}

/** What a former filter has asked for, with the numbers that its columns would have now. Nothing if one of them is gone. */
function columnsAfter({ range, columns }: Conditions, sheet: number, steps: readonly EditInstruction[]) {
  const [top, left] = range;
  const next = columns.map((column) => {
    const col = left + (column.colId ?? 0);
    const cell = steps.reduce(
      (at: RangePath | null, step) => at && cellsAfterStep(at, step),
      [sheet, top, col, top, col],
    );
    return cell && { ...column, colId: cell[2] - left };
  });
  return next.every((column) => column !== null) ? next : [];
}

/** The filters that ask for something, that of a table by its id. */
function conditionsIn({ autoFilter, tableParts }: WorksheetNode): ReadonlyMap<number | undefined, Conditions> {
  const filters = tableParts.tablePart.map(({ table }) => ({ place: table?.id, filter: table?.autoFilter }));
  return new Map(
    [{ place: undefined, filter: autoFilter }, ...filters].flatMap(({ place, filter }) => {
      const [range, columns] = [fromA1Text(filter?.ref ?? ""), conditionsOf(filter)];
      return range && columns.length ? [[place, { range: limitRangeToGrid(range), columns }] as const] : [];
    }),
  );
}

/** Two users may have given a column its first condition at the same time. It has the one that came last. */
function removeDoubles(context: InstructionContext, sheet: number): void {
  for (const pattern of ["autoFilter", "tableParts.tablePart.*.table.autoFilter"])
    for (const filter of new EditedField(context, ["worksheet", sheet]).each<PartNode<"s:CT_AutoFilter">>(pattern)) {
      const found = new Set<number | undefined>();
      for (const column of filter.each<FilterColumnNode>("filterColumn.*")) {
        if (found.has(column.value.colId)) column.remove();
        found.add(column.value.colId);
      }
    }
}
