import { isSameName, LOST_REFERENCE } from "@zorvy/formulas";
import {
  cellsAfterStep,
  type EditInstruction,
  formulaTextAt,
  movesCells,
  referenceAfter,
  SheetOp,
} from "@zorvy/instructions";
import {
  containsRange,
  fromA1Text,
  isWholeRows,
  lengthOf,
  limitRangeToGrid,
  type RangePath,
  rangeOf,
  ShiftAxis,
  type Span,
  spanOf,
  withSpan,
} from "@zorvy/ranges";
import {
  addTableColumn,
  countEntries,
  deleteCells,
  EditedField,
  fillTableColumns,
  followChange,
  followHeaders,
  followTotals,
  InstructionContext,
  insertCells,
  isRangeOfOne,
  lastAboveTotal,
  readNewRows,
  storedTextAt,
  type TableNode,
  takeInRows,
  writeCells,
} from "@zorvy/sheet-operations";
import { isEqual } from "@zorvy/utils";
import { CellStore, type PartNode, type SpreadsheetModel } from "@zorvy/workbook";
import { mendColumnFormulas, type PlacedTable } from "./mendColumnFormulas.ts";

type Steps = readonly EditInstruction[];
type TableColumn = PartNode<"s:CT_TableColumn">;

/**
 * What lets tables agree with their cells again once an edit has been joined with those of other users: a table lies
 * below its header cells, has the columns that these name, and a row of data. The edit's `steps` have led here from the
 * workbook `before`.
 */
export function mendTables(context: InstructionContext, before: SpreadsheetModel, steps: Steps): void {
  const after = context.before;
  const former = new Map(tablesIn(before).map((placed) => [placed.table.id, placed]));
  let isEmptied = false;
  for (const found of tablesIn(after)) {
    const old = former.get(found.table.id);
    const isSame = old?.table === found.table && before.worksheet[old.path[0]] === after.worksheet[found.path[0]];
    if (isSame) continue;
    const carried = carriedBy(steps, old?.path ?? null);
    const hadTotals = !!old?.table.totalsRowCount;
    const whole = withAllRows(context, withReturningRows(context, found, steps), carried, steps, hadTotals);
    const placed = hadTotals ? whole : withTotalsLast(context, whole, steps);
    // A file may come with one that doesn't agree.
    const isMended = !isSound(context.model, placed) && !(old && !isSound(before, old));
    const isBlank = isMended && mendTable(context, placed, old?.table, carried, steps);
    const now = tablesIn(context.model).find(({ table }) => table.id === placed.table.id);
    if (now && old) readAllRows(context, now, old, steps);
    if (now) mendTotals(context, now);
    if (now) mendColumnFormulas(context, now, old);
    if (now && isBlank) fillTableColumns(context, now.path);
    isEmptied ||= isBlank;
  }
  if (isEmptied) readBlankRows(context, before, steps);
  if (!steps.some(isShiftOfRows)) for (const sheet of after.worksheet.keys()) mendFilter(context, before, sheet, steps);
}

/** A sheet's own filter takes in rows below it as a table does. */
function mendFilter(context: InstructionContext, before: SpreadsheetModel, sheet: number, steps: Steps): void {
  const [old, path] = [before, context.model].map((model): RangePath | null => {
    const range = fromA1Text(model.worksheet[sheet]?.autoFilter.ref ?? "");
    return range ? [sheet, ...limitRangeToGrid(range)] : null;
  });
  const carried = carriedBy(steps, old ?? null);
  if (path && carried && isEqual(carried.with(3, path[3]), path)) withOthersRows(context, { path }, carried[3]);
}

/** Rows of a table may come back right below it, when another user has moved away what was below them there. */
function withReturningRows(context: InstructionContext, placed: PlacedTable, steps: Steps): PlacedTable {
  const { path, table } = placed;
  if (table.totalsRowCount) return placed;
  const below = rowsBackIn(placed, steps).find(([, top]) => top === path[3] + 1);
  return below ? resized(context, placed, below[3]) : placed;
}

/**
 * Totals that come back are the last row of their table, whatever rows other users have added to it or brought back
 * meanwhile.
 */
function withTotalsLast(context: InstructionContext, placed: PlacedTable, steps: Steps): PlacedTable {
  const last = placed.table.totalsRowCount
    ? Math.max(...rowsBackIn(placed, steps).map(([, , , bottom]) => bottom))
    : -1;
  return last > placed.path[1] && last !== placed.path[3] ? resized(context, placed, last) : placed;
}

/** Where the rows are that come back to a table. */
function rowsBackIn({ path: [sheet], table }: PlacedTable, steps: Steps): RangePath[] {
  return steps.flatMap((step, at) => {
    const isOwn = step.t === SheetOp.InsertCells && !!step.ofTables?.includes(table.id!);
    const place = isOwn ? carriedBy(steps.slice(at + 1), step.path) : null;
    return place?.[0] === sheet ? [place] : [];
  });
}

function resized(context: InstructionContext, placed: PlacedTable, bottom: number): PlacedTable {
  const { path, index } = placed;
  const whole = withSpan(path, ShiftAxis.Y, [path[1], bottom]);
  const table = ["worksheet", path[0], "tableParts", "tablePart", index, "table"];
  new EditedField<string>(context, [...table, "ref"]).setRange(whole);
  return { ...placed, path: whole };
}

/**
 * An edit that deletes or inserts rows of a table says how many it has then. Another user may have brought back some at
 * its end at the same time, or moved rows into a table that this edit deletes.
 */
function withAllRows(
  context: InstructionContext,
  placed: PlacedTable,
  carried: RangePath | null,
  steps: Steps,
  hadTotals: boolean,
): PlacedTable {
  const { path } = placed;
  const [sheet, top, , bottom] = path;
  const shifts = steps.filter((step) => isShiftOfRows(step) && step.path[0] === sheet);
  if (carried?.[0] !== sheet || carried[1] !== top || carried[3] === bottom) return placed;
  // Nobody adds rows below totals.
  if (hadTotals && placed.table.totalsRowCount) return resized(context, placed, carried[3]);
  if (!shifts.length) {
    // Two users have filled the blank last row at the same time, and the second one has got a new row instead.
    if (carried[3] < bottom)
      readNewRows(context, withSpan(path, ShiftAxis.Y, [top, carried[3]]), placed.table, bottom - carried[3]);
    return withOthersRows(context, placed, carried[3]);
  }
  const isShorter = shifts.every(({ t }) => t === SheetOp.DeleteCells);
  if (carried[3] < bottom && !isShorter) {
    // Another user may have written a total, which has left the table.
    const last = lastAboveTotal(context.model, path, carried[3]);
    return last < bottom ? resized(context, placed, last) : placed;
  }
  return resized(context, placed, carried[3]);
}

/** Where cells are once these steps are done. */
function carriedBy(steps: Steps, path: RangePath | null): RangePath | null {
  return steps.reduce((at: RangePath | null, step) => at && cellsAfterStep(at, step), path);
}

/**
 * A table has taken in blank rows. Once that is undone, those up to its former `end` that aren't blank were filled by
 * other users, and stay in it.
 */
function withOthersRows<Placed extends Pick<PlacedTable, "path"> & Partial<PlacedTable>>(
  context: InstructionContext,
  placed: Placed,
  end: number,
): Placed {
  const { path, table } = placed;
  const [, top, , bottom] = path;
  const count = table?.totalsRowCount ? 0 : countEntries(context, path, end - bottom, true);
  if (!count) return placed;
  takeInRows(context, placed, count);
  return { ...placed, path: withSpan(path, ShiftAxis.Y, [top, bottom + count]) };
}

function isShiftOfRows(step: EditInstruction): boolean {
  return (step.t === SheetOp.InsertCells || step.t === SheetOp.DeleteCells) && step.md === ShiftAxis.Y;
}

/**
 * Gives columns their totals again. A user may write over a total while its column is gone, and another one brings the
 * column back with what it said of the total. Or a total comes back to where another user has moved its cell.
 */
function mendTotals(context: InstructionContext, { path, table }: PlacedTable): void {
  const [sheet, , left, row] = path;
  const { sheetData } = context.worksheet(sheet);
  if (!table.totalsRowCount) return;
  for (const [at, column] of table.tableColumns?.tableColumn.entries() ?? []) {
    const { totalsRowFunction = "none", totalsRowLabel: label } = column;
    const col = left + at;
    const hasOther = label && label !== storedTextAt(context.model, [sheet, row, col]);
    if (hasOther || (totalsRowFunction !== "none" && !sheetData.formulaAt(row, col)))
      followTotals(context, [sheet, row, col, row, col]);
  }
}

/** Formulas that have lost the last rows of a table read its blank one instead, as if a single user had deleted all of them. */
function readBlankRows(context: InstructionContext, before: SpreadsheetModel, steps: Steps): void {
  const alone = new InstructionContext(before, context.host);
  const areDone = steps.every((step) =>
    step.t === SheetOp.DeleteCells ? deleteCells(alone, step.path, step.md).ok : !movesCells(step),
  );
  for (const sheet of areDone ? context.model.worksheet.keys() : []) {
    const { sheetData } = context.worksheet(sheet);
    const cells = new CellStore();
    sheetData.walkFormulas((row, col) => {
      const [text, wanted] = [sheetData, alone.worksheet(sheet).sheetData].map((from) => formulaTextAt(from, row, col));
      if (wanted !== undefined && text !== wanted && text?.includes(LOST_REFERENCE))
        cells.setCell(row, col, { ...sheetData.cell(row, col), f: { v_: wanted } });
    });
    writeCells(context, sheet, cells, true);
  }
}

/** `carried` is where the cells are in which the `old` table was. Returns whether it has got a blank row, as it had none left. */
function mendTable(
  context: InstructionContext,
  { path, table, index }: PlacedTable,
  old: TableNode | undefined,
  carried: RangePath | null,
  steps: Steps,
): boolean {
  const { headerRowCount = 1, totalsRowCount = 0 } = table;
  const [sheet] = path;
  const edited = new EditedField<TableNode>(context, ["worksheet", sheet, "tableParts", "tablePart", index, "table"]);
  const hasRows = ([, top, , bottom]: RangePath) => bottom - top >= headerRowCount + totalsRowCount;
  const near = carried?.[0] === sheet ? placesAround(hasRows(path) ? withRowsOf(carried, path) : carried, table) : [];
  // The edit may have taken the last row that it knew of, while another user has brought back more.
  const places = !hasRows(path) && near.some(hasRows) ? near : [path, ...near];
  const fits = places.map((place) => fitOf(context.model, place, table));
  const place = places[fits.indexOf(Math.max(...fits))]!;
  const [, top, left, bottom, right] = place;

  const rows = headerRowCount + totalsRowCount;
  edited.at("ref").setRange(place);
  const isEmptied = bottom - top < rows;
  if (isEmptied)
    insertBlankRow(context, withSpan(place, ShiftAxis.Y, [top + headerRowCount, top + headerRowCount]), steps);
  const next: RangePath = [sheet, top, left, Math.max(bottom, top + rows), right];
  edited.at("ref").setRange(next);
  matchColumns(edited, next, old?.tableColumns?.tableColumn ?? []);
  followHeaders(context, withSpan(next, ShiftAxis.Y, [top, top]));
  return isEmptied;
}

/**
 * When a user deletes all rows of a table, a blank one stays, and formulas read `B2:B2`. Once another user has given
 * the table more rows, the formulas read them all.
 */
function readAllRows(context: InstructionContext, { path, table }: PlacedTable, old: PlacedTable, steps: Steps): void {
  const [sheet, top] = path;
  const rows = dataRowsOf({ path, table });
  const wasBlank = lengthOf(dataRowsOf(old)) === 1;
  const isEmptied = [SheetOp.InsertCells, SheetOp.DeleteCells].every((kind) =>
    steps.some((step) => step.t === kind && isShiftOfRows(step) && step.path[0] === sheet),
  );
  if (lengthOf(rows) === 1 || !(wasBlank || isEmptied)) return;
  const data = rangeOf(withSpan(path, ShiftAxis.Y, rows));
  const whole = referenceAfter(context.model, (read) =>
    read[0] === sheet && containsRange(data, rangeOf(read)) ? withSpan(read, ShiftAxis.Y, rows) : read,
  );
  followChange(context, {
    reference: (read, [own, row = -1]) => {
      const isInTable = own === sheet && row >= top && row <= rows[1];
      return !isInTable && isRangeOfOne(read) ? whole(read, own) : read;
    },
  });
}

function dataRowsOf({ path, table }: Pick<PlacedTable, "path" | "table">): Span {
  const { headerRowCount = 1, totalsRowCount = 0 } = table;
  return [path[1] + headerRowCount, path[3] - totalsRowCount];
}

/** Two users may each have deleted all rows but one. The blank row is as wide as what has gone. */
function insertBlankRow(context: InstructionContext, path: RangePath, steps: Steps): void {
  const [sheet, row] = path;
  const areLines = steps.some(
    ({ t, path }) => t === SheetOp.DeleteCells && path[0] === sheet && isWholeRows(rangeOf(path as RangePath)),
  );
  // Cells alone can't go down where they would tear another table.
  const isDone = !areLines && insertCells(context, path, ShiftAxis.Y, "after").ok;
  if (!isDone) insertCells(context, [sheet, row, -1, row, -1], ShiftAxis.Y, "after");
}

/**
 * Gives a table the columns that its header cells name, in their order. Another user may have put back one of the
 * `former` columns in place of a present one.
 */
function matchColumns(edited: EditedField<TableNode>, path: RangePath, former: readonly TableColumn[]): void {
  const columns = edited.at<readonly TableColumn[]>("tableColumns", "tableColumn");
  const left = [...columns.value, ...former];
  const take = (at: number) => (at < 0 ? undefined : left.splice(at, 1)[0]);
  const texts = Array.from({ length: lengthOf(spanOf(path, ShiftAxis.X)) }, (_, at) =>
    edited.value.headerRowCount === 0 ? columns.value[at]?.name : headerAt(edited.context.model, path, at),
  );
  const named = texts.map((text) => take(left.findIndex(({ name }) => name === text)));
  // A column whose cell has another name gets that.
  const wanted = named.map((column) => column ?? take(left.findIndex((other) => columns.value.includes(other))));
  for (let at = columns.value.length - 1; at >= 0; at--)
    if (!wanted.some((column) => isEqual(column, columns.value[at]))) columns.at(at).remove();
  for (const [at, column] of wanted.entries()) {
    if (column && isEqual(columns.value[at], column)) continue;
    const present = columns.value.findIndex((other) => isEqual(other, column));
    if (present >= 0) columns.at(present).remove();
    if (column) edited.context.add({ t: SheetOp.InsertElement, path: [...columns.path, at], content: column });
    else addTableColumn(edited, at);
  }
}

function tablesIn({ worksheet }: SpreadsheetModel): PlacedTable[] {
  return worksheet.flatMap((sheet, at) =>
    (sheet?.tableParts.tablePart ?? []).flatMap(({ table }, index) => {
      const range = fromA1Text(table?.ref ?? "");
      return table && range ? [{ path: [at, ...limitRangeToGrid(range)] as const, table, index }] : [];
    }),
  );
}

/** Users may have added rows to a table that is still there. */
function withRowsOf(carried: RangePath, path: RangePath): RangePath {
  return carried[1] === path[1] ? withSpan(carried, ShiftAxis.Y, [path[1], path[3]]) : carried;
}

/** Where a table may be that has got back columns at its sides, and at last where it would be without them. */
function placesAround(path: RangePath, { tableColumns }: TableNode): RangePath[] {
  const [first, last] = spanOf(path, ShiftAxis.X);
  const more = (tableColumns?.tableColumn.length ?? 0) - lengthOf([first, last]);
  const places: RangePath[] = [];
  for (let before = Math.min(more, first); before >= 0; before--)
    places.push(withSpan(path, ShiftAxis.X, [first - before, last + more - before]));
  return [...places, path];
}

function isSound(model: SpreadsheetModel, { path, table }: PlacedTable): boolean {
  const { headerRowCount = 1, totalsRowCount = 0, tableColumns } = table;
  const names = tableColumns?.tableColumn.map(({ name }) => name) ?? [];
  return (
    path[3] - path[1] >= headerRowCount + totalsRowCount &&
    columnsNamedAt(model, path, table) === names.length &&
    names.every((name, at) => names.findIndex((other) => isSameName(other, name)) === at)
  );
}

/** How many columns of a table have their names in the first row of a range. Less than none if it has more or fewer columns. */
function columnsNamedAt(model: SpreadsheetModel, path: RangePath, { tableColumns, headerRowCount }: TableNode): number {
  const columns = tableColumns?.tableColumn ?? [];
  if (columns.length !== lengthOf(spanOf(path, ShiftAxis.X))) return -1;
  return headerRowCount === 0
    ? columns.length
    : columns.filter(({ name }, at) => headerAt(model, path, at) === name).length;
}

/** How well a table lies on a range: it has the columns that the cells of the first row name, and no others. */
function fitOf(model: SpreadsheetModel, path: RangePath, { tableColumns, headerRowCount }: TableNode): number {
  const names = tableColumns?.tableColumn.map(({ name }) => name) ?? [];
  const width = lengthOf(spanOf(path, ShiftAxis.X));
  if (headerRowCount === 0) return -Math.abs(names.length - width);
  const named = names.filter((_, at) => at < width && names.includes(headerAt(model, path, at))).length;
  return 2 * named - width;
}

function headerAt(model: SpreadsheetModel, [sheet, top, left]: RangePath, column: number): string {
  return storedTextAt(model, [sheet, top, left + column]);
}
