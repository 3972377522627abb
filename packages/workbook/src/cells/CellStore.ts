/*
 * Holds the cells of one sheet as copy-on-write columns, with the row properties in a further
 * column. Reads go straight to a column by its index and there to a tag or an entry. A change
 * first calls `#own` for the owner token, then builds or copies the affected column and puts it
 * back into the array. `partsOf` gives the token up, so that forks, slices, merges and walks can
 * use the same columns, and the next change on either side copies what it touches.
 */
import {
  cellText,
  fromA1Text,
  isWholeRows,
  limitRangeToGrid,
  MAX_COLUMNS,
  MAX_ROWS,
  type Range,
  WHOLE_SHEET,
} from "@zorvy/ranges";
import { isEqual } from "@zorvy/utils";
import {
  CellKind,
  type Cells,
  type ConsecutiveFormulas,
  type RowProperties,
  type WalkOptions,
  type WritableCells,
} from "../model/Cells.ts";
import { InvalidValueError } from "../model/InvalidValueError.ts";
import type { CellNode, FormulaNode, RowNode } from "../model/PartNode.ts";
import { isArrayFormula } from "./CellBlock.ts";
import { CellColumn, type ColumnPart } from "./CellColumn.ts";
import { type CellEntry, kindOfTag, replaceStyleOfTag, styleOfTag, toCell, toEntry } from "./cellEntry.ts";
import { walkByRows } from "./walkByRows.ts";

const BLANK = toEntry({});
const LAST_ROW = MAX_ROWS - 1;
/** Up to this many rows, clearing single cells is faster than rebuilding the columns. */
const FEW_ROWS = 8;

/** The content of a store. Row properties are stored as another column. */
export interface StoreParts {
  /**
   * The index is the column number. A column without cells is `undefined` instead of empty,
   * because `firstRow` and `lastRow` need a block.
   */
  readonly columns: readonly (CellColumn | undefined)[];
  readonly rows: CellColumn | undefined;
}

/**
 * The cells of a sheet, stored by column in blocks of typed arrays. Stores share columns and blocks: a store only
 * modifies those with its current owner token, and gets a new token whenever its columns are shared.
 */
export class CellStore implements WritableCells {
  #columns: (CellColumn | undefined)[] = [];
  #rows: CellColumn | undefined;
  /**
   * Columns and blocks with this token may be changed in place. While it is `undefined`, the array
   * in `#columns` may be in use elsewhere and has to be copied first.
   */
  #owner: object | undefined;
  /** How often the columns were shared. */
  #shared = 0;
  /** Cached until the next change; `null` for an empty sheet. */
  #usedArea: Range | null | undefined;

  /** A row or cell without `r` follows the previous one. Throws for positions outside the sheet. */
  static fromRows(rows: readonly RowNode[]): CellStore {
    const store = new CellStore();
    let row = -1;
    for (const { r, c: cells, ...properties } of rows) {
      // `r` counts from 1, but rows here count from 0: a row with `r` 5 gets index 4, and a
      // following one without `r` gets index 5.
      row = r !== undefined && r > 0 ? r - 1 : row + 1;
      if (saysAnything(properties)) store.setRowProperties(row, properties);
      let col = -1;
      for (const cell of cells) {
        col = fromA1Text(cell.r ?? "")?.[1] ?? col + 1;
        store.setCell(row, col, cell);
      }
    }
    return store;
  }

  /** Returns a copy that shares all data until it is changed. */
  static fork(cells: Cells): CellStore {
    return CellStore.fromParts(CellStore.partsOf(cells));
  }

  static fromParts({ columns, rows }: StoreParts): CellStore {
    const store = new CellStore();
    // These arrays are copied before the first change.
    store.#columns = columns as (CellColumn | undefined)[];
    store.#rows = rows;
    return store;
  }

  /** Returns the current columns, which will never change. */
  static partsOf(cells: Cells): StoreParts {
    const store = cells as CellStore;
    // Without the token, the next change here gets a new one and copies what it touches, so the
    // returned parts stay as they are. The count tells a `#look` in progress not to restore the
    // old token.
    store.#owner = undefined;
    store.#shared++;
    return { columns: store.#columns, rows: store.#rows };
  }

  kindAt(row: number, col: number): CellKind {
    return kindOfTag(this.#columns[col]?.tagAt(row) ?? 0);
  }

  numberAt(row: number, col: number): number {
    return this.#columns[col]?.numberAt(row) ?? 0;
  }

  textAt(row: number, col: number): string | undefined {
    return this.#entryAt(row, col)?.text;
  }

  styleAt(row: number, col: number): number | undefined {
    return styleOfTag(this.#columns[col]?.tagAt(row) ?? 0);
  }

  formulaAt(row: number, col: number): FormulaNode | undefined {
    return this.#entryAt(row, col)?.formula;
  }

  isFormatOnlyAt(row: number, col: number): boolean {
    const entry = this.kindAt(row, col) === CellKind.Blank ? this.#entryAt(row, col) : undefined;
    // Some programs write the type "n" even for empty cells.
    return !!entry && !entry.formula && !entry.rest;
  }

  cell(row: number, col: number): CellNode | undefined {
    const entry = this.#entryAt(row, col);
    return entry && toCell(cellText(row, col), entry);
  }

  rowProperties(row: number): RowProperties | undefined {
    return this.#rows?.entryAt(row)?.rest;
  }

  walk(range: Range, visit: (row: number, col: number) => boolean | void, options: WalkOptions = {}): void {
    const { byColumns = false, backwards = false } = options;
    const limited = limitRangeToGrid(range);
    this.#look(({ columns }) => {
      if (!byColumns) return walkByRows(columns, limited, visit, backwards);
      const [top, left, bottom] = limited;
      const right = Math.min(limited[3], columns.length - 1);
      for (let col = backwards ? right : left; col >= left && col <= right; col += backwards ? -1 : 1) {
        if (columns[col]?.walk(top, bottom, (row) => visit(row, col), backwards)) return;
      }
    });
  }

  numbersIn(ranges: readonly Range[]): Float64Array {
    const stretches = ranges.flatMap((range) => {
      const [top, left, bottom, right] = limitRangeToGrid(range);
      return this.#columns.slice(left, right + 1).flatMap((column) => (column ? [{ column, top, bottom }] : []));
    });
    // An upper limit, as a typed array can't grow: for 100 rows, a column of size 5 reserves 5
    // places and one of size 300 reserves 100. The unused end is cut off below.
    const most = stretches.reduce((sum, { column, top, bottom }) => sum + Math.min(column.size, bottom - top + 1), 0);
    const numbers = new Float64Array(most);
    let count = 0;
    for (const { column, top, bottom } of stretches) count = column.copyNumbers(top, bottom, numbers, count);
    return numbers.subarray(0, count);
  }

  walkRows(first: number, last: number, visit: (row: number, properties: RowProperties) => void): void {
    this.#look(({ rows }) =>
      rows?.walk(first, last < 0 ? LAST_ROW : last, (row) => void visit(row, rows.entryAt(row)!.rest!)),
    );
  }

  walkFormulas(visit: (row: number, col: number, formula: FormulaNode) => void): void {
    this.#walkFormulas(visit, false);
  }

  consecutiveFormulas(): ConsecutiveFormulas[] {
    // The formula arrays of the blocks are handed out without a copy, so `partsOf` has to give up
    // the token, or a later change would write into them.
    return CellStore.partsOf(this).columns.flatMap((column, col) =>
      (column?.blocks ?? []).flatMap(({ formulas }, index) =>
        formulas ? [{ row: column!.starts[index]!, col, formulas }] : [],
      ),
    );
  }

  walkArrayFormulas(visit: (row: number, col: number, formula: FormulaNode) => void): void {
    this.#walkFormulas((row, col, formula) => isArrayFormula(formula) && visit(row, col, formula), true);
  }

  #walkFormulas(visit: (row: number, col: number, formula: FormulaNode) => unknown, needsArrays: boolean): void {
    this.#look(({ columns }) => {
      for (const [col, column] of columns.entries()) {
        if (!column) continue;
        for (let index = 0; index < column.blocks.length; index++) {
          const { formulas, mayHaveArrays } = column.blocks[index]!;
          // `mayHaveArrays` stays set when an array formula is replaced, so it can only rule a
          // block out. `walkArrayFormulas` therefore still tests the formulas it gets.
          if (!formulas || (needsArrays && !mayHaveArrays)) continue;
          const start = column.starts[index]!;
          for (let at = 0; at < formulas.length; at++) if (formulas[at]) visit(start + at, col, formulas[at]!);
        }
      }
    });
  }

  /** The number of cells, or slightly more. */
  get size(): number {
    return this.#columns.reduce((sum, column) => sum + (column?.size ?? 0), 0);
  }

  get usedArea(): Range | undefined {
    if (this.#usedArea === undefined) this.#usedArea = this.#findUsedArea() ?? null;
    return this.#usedArea ?? undefined;
  }

  /**
   * Needs no look at single cells, since blocks begin and end with one. The columns come in
   * ascending order, so the last existing one is the right edge. Row properties don't count.
   */
  #findUsedArea(): Range | undefined {
    let [top, left, bottom, right] = [MAX_ROWS, MAX_COLUMNS, -1, -1];
    for (const [col, column] of this.#columns.entries()) {
      if (!column) continue;
      top = Math.min(top, column.firstRow);
      bottom = Math.max(bottom, column.lastRow);
      left = Math.min(left, col);
      right = col;
    }
    return right < 0 ? undefined : [top, left, bottom, right];
  }

  get highestString(): number {
    return this.#highest("string");
  }

  get highestStyle(): number {
    return this.#highest("style");
  }

  #highest(name: "string" | "style"): number {
    let highest = -1;
    // Rows are included because their formats are stored in tags too. Blocks remember their own
    // result, so only new or changed ones are scanned.
    for (const column of [this.#rows, ...this.#columns]) {
      for (const block of column?.blocks ?? []) highest = Math.max(highest, block.highest[name]);
    }
    return highest;
  }

  slice(range: Range): Cells {
    const [top, left, bottom, right] = limitRangeToGrid(range);
    const { columns, rows } = CellStore.partsOf(this);
    const cut = (column: CellColumn | undefined) => {
      // A column outside the rows gives nothing, one that lies within them is shared, and one that
      // sticks out is cut. The cells keep their positions.
      if (!column || column.firstRow > bottom || column.lastRow < top) return undefined;
      return column.firstRow >= top && column.lastRow <= bottom ? column : CellColumn.of([column, top, bottom]);
    };
    // `#put` may be used without `#own` here, because the new store has an array that nothing else
    // uses yet.
    const store = CellStore.fromParts({ columns: [], rows: isWholeRows(range) ? cut(rows) : undefined });
    for (let col = left; col <= right && col < columns.length; col++) store.#put(col, cut(columns[col]));
    return store;
  }

  equals(other: Cells): boolean {
    // `#isWithin` looks at the cells of one side, so a cell that only the other side has is found
    // by the second call.
    return other === this || (this.#isWithin(other as CellStore) && (other as CellStore).#isWithin(this));
  }

  toJSON(): { row: RowNode[] } {
    const rows = new Map<number, RowNode & { c: CellNode[] }>();
    this.walkRows(0, LAST_ROW, (row, properties) => {
      if (saysAnything(properties)) rows.set(row, { r: row + 1, ...properties, c: [] });
    });
    this.walk(WHOLE_SHEET, (row, col) => {
      if (!rows.has(row)) rows.set(row, { r: row + 1, c: [] });
      rows.get(row)!.c.push(this.cell(row, col)!);
    });
    // Rows with properties were entered first and those with nothing but cells later, so the map
    // isn't in row order.
    return { row: [...rows.values()].sort((a, b) => a.r! - b.r!) };
  }

  setCell(row: number, col: number, cell: CellNode | undefined): void {
    this.#set(row, col, cell && toEntry(cell));
  }

  copyCell(row: number, col: number, from: Cells, fromRow = row): void {
    this.#set(row, col, (from as CellStore).#entryAt(fromRow, col));
  }

  setStyle(row: number, col: number, style: number | undefined): void {
    const { tag, number, text, formula, rest } = this.#entryAt(row, col) ?? BLANK;
    this.#set(row, col, { tag: replaceStyleOfTag(tag, style), number, text, formula, rest });
  }

  setFormula(row: number, col: number, formula: FormulaNode | undefined): void {
    const column = this.#columns[col];
    if (!column?.tagAt(row)) this.#set(row, col, { ...BLANK, formula });
    else {
      // An optimisation, because inserting a row changes all formulas of a sheet.
      const writable = column.ownedBy(this.#own());
      writable.setFormula(row, formula);
      this.#columns[col] = writable;
    }
  }

  setRowProperties(row: number, properties: RowProperties | undefined): void {
    assertOnSheet(row, 0);
    // The format is also put into the tag, where `highestStyle` finds it. An empty object still
    // makes an entry, while `undefined` removes it.
    const entry = properties && { ...BLANK, tag: replaceStyleOfTag(BLANK.tag, properties.s), rest: properties };
    this.#rows = changed(this.#rows, this.#own(), row, entry);
  }

  clear(range: Range): void {
    const [top, left, bottom, right] = limitRangeToGrid(range);
    // Must come before `#columns` is read, as it may replace the array.
    this.#own();
    const columns = this.#columns;
    for (let col = left; col <= right && col < columns.length; col++) {
      const column = columns[col];
      if (!column || column.firstRow > bottom || column.lastRow < top) continue;
      // For rows 10 to 18, `bottom - top` is 8, and the column is rebuilt from rows 0 to 9 and
      // those from 19 on. Rows 10 to 17 are deleted one by one.
      if (bottom - top >= FEW_ROWS) columns[col] = CellColumn.of([column, 0, top - 1], [column, bottom + 1, LAST_ROW]);
      else for (let row = top; row <= bottom; row++) this.#set(row, col, undefined);
    }
  }

  merge(cells: Cells): void {
    // Comes before `#own`, because `partsOf` would drop the new token again if `cells` is this
    // store.
    const { columns, rows } = CellStore.partsOf(cells);
    const owner = this.#own();
    for (const [col, column] of columns.entries())
      if (column) this.#put(col, merged(this.#columns[col], column, owner));
    if (rows) this.#rows = merged(this.#rows, rows, owner);
  }

  insert(range: Range, direction: "down" | "right"): void {
    const [top, left, bottom, right] = limitRangeToGrid(range);
    // Inserting at rows 4 to 6 shifts row 4 by 3 to row 7. `CellColumn.of` drops what passes the
    // last row.
    if (direction === "right") this.#moveSideways(top, bottom, left, right - left + 1);
    else this.#moveInColumns(range, (column) => [column, top, LAST_ROW, bottom - top + 1]);
  }

  remove(range: Range, direction: "up" | "left"): void {
    const [top, left, bottom, right] = limitRangeToGrid(range);
    // Removing rows 4 to 6 goes on with row 7 and shifts it by 4 - 6 - 1 = -3 to row 4.
    if (direction === "left") this.#moveSideways(top, bottom, left, left - right - 1);
    else this.#moveInColumns(range, (column) => [column, bottom + 1, LAST_ROW, top - bottom - 1]);
  }

  /** In the columns of a range, replaces all rows from its first one on. */
  #moveInColumns(range: Range, stretchOf: (column: CellColumn) => ColumnPart): void {
    const [top, left, , right] = limitRangeToGrid(range);
    this.#own();
    const move = (column: CellColumn | undefined) =>
      column && column.lastRow >= top ? CellColumn.of([column, 0, top - 1], stretchOf(column)) : column;
    for (let col = left; col <= right && col < this.#columns.length; col++)
      this.#columns[col] = move(this.#columns[col]);
    // Otherwise a row keeps cells outside the range in place, and its properties stay with them.
    if (isWholeRows(range)) this.#rows = move(this.#rows);
  }

  /**
   * In some rows, moves the cells from column `left` on by `shift` columns. Cells that would move to the left of `left`
   * are dropped.
   */
  #moveSideways(top: number, bottom: number, left: number, shift: number): void {
    this.#own();
    // When moving right, the loop overwrites columns that it needs later, so it reads from a copy.
    const before = this.#columns.slice();
    const end = Math.min(before.length + Math.max(shift, 0), MAX_COLUMNS);
    for (let col = left; col < end; col++) {
      // With `left` 1 and `shift` 2, columns 1 and 2 would come from -1 and 0 and become empty,
      // and column 3 comes from 1. With `shift` -2, column 1 comes from 3.
      const [own, source] = [before[col], col - shift < left ? undefined : before[col - shift]];
      const isWhole = top === 0 && bottom === LAST_ROW;
      this.#put(
        col,
        isWhole ? source : CellColumn.of([own, 0, top - 1], [source, top, bottom], [own, bottom + 1, LAST_ROW]),
      );
    }
  }

  #isWithin(other: CellStore): boolean {
    const isSameRow = (own: CellEntry, twin: CellEntry | undefined) => isEqual(own.rest, twin?.rest ?? {});
    return (
      this.#columns.every((column, col) => column?.isWithin(other.#columns[col], isSameCell) ?? true) &&
      (this.#rows?.isWithin(other.#rows, isSameRow) ?? true)
    );
  }

  #entryAt(row: number, col: number): CellEntry | undefined {
    return this.#columns[col]?.entryAt(row);
  }

  #set(row: number, col: number, entry: CellEntry | undefined): void {
    assertOnSheet(row, col);
    const owner = this.#own();
    this.#put(col, changed(this.#columns[col], owner, row, entry));
  }

  #put(col: number, column: CellColumn | undefined): void {
    const columns = this.#columns;
    // An empty column behind the end needs no place. For others, the gap before them is filled
    // with `undefined`.
    if (!column && col >= columns.length) return;
    while (columns.length < col) columns.push(undefined);
    columns[col] = column;
  }

  /** Must be called before every change. Returns the current owner token. */
  #own(): object {
    this.#usedArea = undefined;
    // Without a token the array may be shared, so it is copied once. The columns in it are copied
    // later, one by one in `ownedBy`, because they have a different token.
    if (!this.#owner) this.#columns = this.#columns.slice();
    return (this.#owner ??= {});
  }

  /**
   * Calls `walk` with the current columns. They don't change even if the visitor modifies the store; if it doesn't,
   * nothing has to be copied.
   */
  #look(walk: (parts: StoreParts) => unknown): void {
    const [owner, columns, shared] = [this.#owner, this.#columns, this.#shared];
    this.#owner = undefined;
    walk({ columns, rows: this.#rows });
    // A different array means that the visitor changed the store, a different count that it shared
    // the columns. The old token would then allow writing to shared data, so it isn't restored. If
    // `walk` throws, it stays dropped, which only costs a copy.
    if (this.#columns === columns && this.#shared === shared) this.#owner = owner;
  }
}

function changed(
  column: CellColumn | undefined,
  owner: object,
  row: number,
  entry: CellEntry | undefined,
): CellColumn | undefined {
  // Deleting a missing cell copies nothing, and `delete` below can rely on an existing cell.
  if (!entry && !column?.tagAt(row)) return column;
  const writable = column?.ownedBy(owner) ?? CellColumn.from(owner, row);
  if (entry) writable.set(row, entry);
  else writable.delete(row);
  return writable.blocks.length > 0 ? writable : undefined;
}

function merged(column: CellColumn | undefined, over: CellColumn, owner: object): CellColumn | undefined {
  if (!column) return over;
  const { firstRow: first, lastRow: last } = over;
  // If the column has no cells between those rows, whole blocks can be joined instead of setting
  // cell by cell. The walk ends at the first cell it finds.
  if (last - first >= FEW_ROWS && !column.walk(first, last, () => true)) {
    return CellColumn.of([column, 0, first - 1], [over, first, last], [column, last + 1, LAST_ROW]);
  }
  const writable = column.ownedBy(owner);
  over.walk(first, last, (row) => writable.set(row, over.entryAt(row)!));
  return writable;
}

function isSameCell(a: CellEntry, b: CellEntry | undefined): boolean {
  // If `b` is missing, its tag differs, so the next line can rely on `b`. `===` takes 0 and -0 as
  // equal.
  const isSameValue = a.tag === b?.tag && a.number === b.number && a.text === b.text;
  return isSameValue && isEqual(a.formula, b.formula) && isEqual(a.rest, b.rest);
}

function saysAnything(properties: RowProperties): boolean {
  return Object.values(properties).some((value) => value !== undefined);
}

function assertOnSheet(row: number, col: number): void {
  // The masks are 1,048,575 and 16,383, which have all their bits set, so only whole numbers
  // within the sheet come out unchanged: -1 becomes 1,048,575, while 0.5 and `NaN` become 0.
  if ((row & LAST_ROW) === row && (col & (MAX_COLUMNS - 1)) === col) return;
  throw new InvalidValueError("No sheet has a cell in row {row} and column {col}", { additional: { row, col } });
}
