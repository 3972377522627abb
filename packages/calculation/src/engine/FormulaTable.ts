import type { Range } from "@zorvy/ranges";
import type { Formula } from "../formula/Formula.ts";
import type { ArrayValue } from "../values/ArrayValue.ts";
import type { Scalar } from "../values/Value.ts";
import { CellIndex } from "./CellIndex.ts";

/** The cells that are filled by one formula. */
export interface FilledArray {
  readonly range: Range;
  /** Whether the range depends on the size of the result, as for dynamic arrays. Otherwise, it is fixed. */
  readonly isDynamic: boolean;
  /** `undefined` until the array is calculated; its stored values are used until then. */
  readonly value: ArrayValue | undefined;
}

/** Marks a cell that an array no longer fills, and whose stored value is outdated. */
const VACATED = -0x80000000;

/**
 * The formulas of a workbook as a table with a column for each property. A formula is identified by the number of its
 * row.
 */
export class FormulaTable {
  readonly formulas: (Formula | undefined)[] = [];
  sheets = new Uint16Array(16);
  rows = new Int32Array(16);
  columns = new Uint16Array(16);
  isDirty = new Uint8Array(16);
  /** Whether the latest result hasn't been written to the workbook yet. */
  isNew = new Uint8Array(16);
  /** Whether operators process whole ranges. */
  isArray = new Uint8Array(16);
  /** When each formula was last calculated. In this order, each formula comes after those that it depends on. */
  order = new Float64Array(16);
  /** The link targets of formulas that create a link. */
  readonly links = new Map<number, string>();
  readonly arrays = new Map<number, FilledArray>();
  // The latest results, or those from the file. Numbers are stored separately, because most results are numbers and
  // need no objects.
  #numbers = new Float64Array(16);
  readonly #others: (Scalar | undefined)[] = [];
  /**
   * For each cell, the number of its formula plus 1. Negative if the cell has no formula itself, but is filled by the
   * array of that formula.
   */
  readonly #cells: CellIndex[] = [];
  #count = 0;

  get count(): number {
    return this.#count;
  }

  /** The number of the next formula. */
  get end(): number {
    return this.formulas.length;
  }

  add(formula: Formula, sheet: number, row: number, column: number, value: Scalar): number {
    const number = this.end;
    if (number === this.rows.length) this.#grow();
    this.#count++;
    this.formulas.push(formula);
    this.#others.push(null);
    this.sheets[number] = sheet;
    this.rows[number] = row;
    this.columns[number] = column;
    this.order[number] = number;
    this.setValue(number, value);
    this.#index(sheet).set(row, column, number + 1);
    return number;
  }

  valueOf(formula: number): Scalar {
    const other = this.#others[formula];
    return other === undefined ? this.#numbers[formula]! : other;
  }

  setValue(formula: number, value: Scalar): void {
    if (typeof value === "number") {
      this.#numbers[formula] = value;
      this.#others[formula] = undefined;
    } else this.#others[formula] = value;
  }

  #grow(): void {
    const length = this.rows.length * 2;
    const grown = <Column extends Uint8Array | Uint16Array | Int32Array | Float64Array>(column: Column): Column => {
      const copy = new (column.constructor as new (length: number) => Column)(length);
      copy.set(column);
      return copy;
    };
    this.sheets = grown(this.sheets);
    this.rows = grown(this.rows);
    this.columns = grown(this.columns);
    this.isDirty = grown(this.isDirty);
    this.isNew = grown(this.isNew);
    this.isArray = grown(this.isArray);
    this.order = grown(this.order);
    this.#numbers = grown(this.#numbers);
  }

  remove(formula: number): void {
    const [sheet, row, column] = [this.sheets[formula]!, this.rows[formula]!, this.columns[formula]!];
    this.#count--;
    this.fill(formula, undefined);
    this.arrays.delete(formula);
    this.links.delete(formula);
    if (this.#index(sheet).get(row, column) === formula + 1) this.#index(sheet).set(row, column, 0);
    this.formulas[formula] = undefined;
    this.setValue(formula, null);
    this.isDirty[formula] = 0;
  }

  /** Returns the formula of a cell, or -1. */
  at(sheet: number, row: number, column: number): number {
    return Math.max(this.#cells[sheet]?.get(row, column) ?? 0, 0) - 1;
  }

  /** Returns the formula whose array fills a cell, or -1. */
  arrayFormulaAt(sheet: number, row: number, column: number): number {
    const number = this.#cells[sheet]?.get(row, column) ?? 0;
    return number < 0 && number !== VACATED ? -number - 1 : -1;
  }

  isVacated(sheet: number, row: number, column: number): boolean {
    return this.#cells[sheet]?.get(row, column) === VACATED;
  }

  /** Visits the formulas whose cells or arrays intersect a range. Arrays are visited once for each cell. */
  walk(sheet: number, range: Range, visit: (formula: number) => boolean | void): void {
    this.#cells[sheet]?.walk(range, (number) => number !== VACATED && visit(Math.abs(number) - 1));
  }

  /** Visits the cells of a range that have a formula or belong to an array. */
  walkCells(sheet: number, range: Range, visit: (row: number, column: number) => void): void {
    this.#cells[sheet]?.walk(range, (number, row, column) => void (number !== VACATED && visit(row, column)));
  }

  /** Returns the range that a formula fills, including its own cell. */
  filledBy(formula: number): Range {
    const [row, column] = [this.rows[formula]!, this.columns[formula]!];
    return this.arrays.get(formula)?.range ?? [row, column, row, column];
  }

  /** Sets the array that a formula fills, and marks the cells of its previous one. */
  fill(formula: number, array: FilledArray | undefined): void {
    const former = this.arrays.get(formula);
    const index = this.#index(this.sheets[formula]!);
    if (array) this.arrays.set(formula, array);
    if (former?.range.join() === array?.range.join()) return;
    this.#eachOther(formula, former?.range, (row, column) => {
      if (index.get(row, column) === -formula - 1) index.set(row, column, VACATED);
    });
    if (!array) this.arrays.delete(formula);
    this.#eachOther(formula, array?.range, (row, column) => {
      if (index.get(row, column) <= 0) index.set(row, column, -formula - 1);
    });
  }

  /** Removes the mark of a cell that an array has left, because the workbook has been updated. */
  settle(sheet: number, row: number, column: number): void {
    if (this.isVacated(sheet, row, column)) this.#index(sheet).set(row, column, 0);
  }

  /** Removes a cell from the array that fills it. */
  release(sheet: number, row: number, column: number): void {
    this.#index(sheet).set(row, column, 0);
  }

  /** Marks the stored value of a cell as outdated, unless the cell belongs to a formula. */
  vacate(sheet: number, row: number, column: number): void {
    const index = this.#index(sheet);
    if (index.get(row, column) === 0) index.set(row, column, VACATED);
  }

  #eachOther(formula: number, range: Range | undefined, visit: (row: number, column: number) => void): void {
    if (!range) return;
    for (let row = range[0]; row <= range[2]; row++) {
      for (let column = range[1]; column <= range[3]; column++) {
        if (row !== this.rows[formula] || column !== this.columns[formula]) visit(row, column);
      }
    }
  }

  #index(sheet: number): CellIndex {
    return (this.#cells[sheet] ??= new CellIndex());
  }
}
