import type { Range } from "@zorvy/ranges";
import type { Formula } from "../formula/Formula.ts";
import type { ArrayValue } from "../values/ArrayValue.ts";
import type { Scalar } from "../values/Value.ts";
import { CellIndex } from "./CellIndex.ts";

/** The cells that one formula fills. */
export interface FilledArray {
  readonly range: Range;
  /** It takes as many cells as its result needs. The others have a fixed range. */
  readonly isDynamic: boolean;
  /** Nothing until it is calculated: then its stored values count. */
  readonly value: ArrayValue | undefined;
}

/** A cell that an array has left, and whose stored value is no longer true. */
const VACATED = -0x80000000;

/**
 * The formulas of a workbook in columns, one for each thing that is known of them. A formula is the number of its row.
 */
export class FormulaTable {
  readonly formulas: (Formula | undefined)[] = [];
  sheets = new Uint16Array(16);
  rows = new Int32Array(16);
  columns = new Uint16Array(16);
  isDirty = new Uint8Array(16);
  /** Whether the workbook doesn't have the latest result yet. */
  isNew = new Uint8Array(16);
  /** Whether operators go through whole ranges. */
  isArray = new Uint8Array(16);
  /** When each was last calculated: an order in which every formula finds the others ready. */
  order = new Float64Array(16);
  /** Where the cells of some formulas lead. */
  readonly links = new Map<number, string>();
  readonly arrays = new Map<number, FilledArray>();
  // The latest results, or what the file had. Most are numbers, which take no objects.
  #numbers = new Float64Array(16);
  readonly #others: (Scalar | undefined)[] = [];
  /** A formula's number plus 1 in its cell, and its negative in the others that it fills. */
  readonly #cells: CellIndex[] = [];
  #count = 0;

  get count(): number {
    return this.#count;
  }

  /** The number that the next formula will get. */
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

  /** The formula of a cell, or -1. */
  at(sheet: number, row: number, column: number): number {
    return Math.max(this.#cells[sheet]?.get(row, column) ?? 0, 0) - 1;
  }

  /** The formula whose array fills a cell, or -1. */
  spillerOf(sheet: number, row: number, column: number): number {
    const number = this.#cells[sheet]?.get(row, column) ?? 0;
    return number < 0 && number !== VACATED ? -number - 1 : -1;
  }

  isVacated(sheet: number, row: number, column: number): boolean {
    return this.#cells[sheet]?.get(row, column) === VACATED;
  }

  /** Visits the formulas whose cells or arrays meet a range; those of arrays once for each cell. */
  walk(sheet: number, range: Range, visit: (formula: number) => boolean | void): void {
    this.#cells[sheet]?.walk(range, (number) => number !== VACATED && visit(Math.abs(number) - 1));
  }

  /** Visits the cells of a range that have a formula or belong to an array. */
  walkCells(sheet: number, range: Range, visit: (row: number, column: number) => void): void {
    this.#cells[sheet]?.walk(range, (number, row, column) => void (number !== VACATED && visit(row, column)));
  }

  /** The cells that a formula fills, its own among them. */
  filledBy(formula: number): Range {
    const [row, column] = [this.rows[formula]!, this.columns[formula]!];
    return this.arrays.get(formula)?.range ?? [row, column, row, column];
  }

  /** Gives an array its cells, and takes those from it that it had before. */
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

  /** Forgets that an array has left a cell: the workbook knows it too. */
  settle(sheet: number, row: number, column: number): void {
    if (this.isVacated(sheet, row, column)) this.#index(sheet).set(row, column, 0);
  }

  /** Takes a cell from the array that fills it. */
  release(sheet: number, row: number, column: number): void {
    this.#index(sheet).set(row, column, 0);
  }

  /** Says that the stored value of a cell is no longer true, unless it is known to be. */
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
