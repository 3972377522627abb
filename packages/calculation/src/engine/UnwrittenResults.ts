import { toA1Text } from "@zorvy/ranges";
import type { CalculatedCell } from "@zorvy/sheet-operations";
import { itemInLargerArray } from "../formula/toOperand.ts";
import type { ExternalValues } from "../functions/externalFunctions.ts";
import type { Scalar } from "../values/Value.ts";
import type { SheetRange } from "./DependencyGraph.ts";
import type { FormulaTable } from "./FormulaTable.ts";

const NONE: ReadonlySet<number> = new Set();

/** Results that haven't been written to the workbook yet. */
export class UnwrittenResults {
  #formulas: number[] = [];
  /** For each sheet, the formulas whose arrays may fill cells that aren't in the workbook yet. */
  readonly #arrays = new Map<number, Set<number>>();
  /** Formulas that have kept a previous result, although it may be wrong now. */
  readonly #outdated = new Set<number>();
  /** Formulas that continue to use the external value stored in their cells. */
  readonly #kept = new Set<number>();
  /** Cells that arrays no longer fill. */
  #left: SheetRange[] = [];

  /** The last returned results. */
  #handed: { readonly formulas: readonly number[]; readonly left: readonly SheetRange[] } = { formulas: [], left: [] };

  constructor(private readonly table: FormulaTable) {}

  get isEmpty(): boolean {
    return this.#formulas.length === 0 && this.#left.length === 0;
  }

  add(formula: number): void {
    if (this.table.isNew[formula]) return;
    this.table.isNew[formula] = 1;
    this.#formulas.push(formula);
  }

  addArray(formula: number): void {
    this.add(formula);
    this.expectArray(formula);
  }

  /** Registers an array before it is calculated. */
  expectArray(formula: number): void {
    const sheet = this.table.sheets[formula]!;
    this.#arrays.set(sheet, (this.#arrays.get(sheet) ?? new Set()).add(formula));
  }

  addOutdated(formula: number): void {
    this.add(formula);
    this.#outdated.add(formula);
  }

  addKept(formula: number): void {
    this.#kept.add(formula);
  }

  addLeft(area: SheetRange): void {
    this.#left.push(area);
  }

  forget(formula: number): void {
    this.table.isNew[formula] = 0;
    this.#arrays.get(this.table.sheets[formula]!)?.delete(formula);
    this.#outdated.delete(formula);
    this.#kept.delete(formula);
  }

  /** Returns the arrays of a sheet that may fill cells which aren't in the workbook yet. */
  arraysOn(sheet: number): ReadonlySet<number> {
    return this.#arrays.get(sheet) ?? NONE;
  }

  /**
   * Removes and returns approximately `most` results. Formulas that need calculation stay until they are calculated.
   */
  take(most: number, external?: ExternalValues): CalculatedCell[] {
    const { table } = this;
    const results: CalculatedCell[] = [];
    const waiting: number[] = [];
    // Formula numbers increase down each column, and cells are written fastest in that order.
    const formulas = this.#formulas.splice(0, most).sort((a, b) => a - b);
    for (const formula of formulas) {
      if (!table.isNew[formula]) continue;
      if (table.isDirty[formula]) waiting.push(formula);
      else this.#hand(formula, results, external);
    }
    this.#formulas.push(...waiting);
    const left = this.#left.splice(0);
    for (const area of left) this.#handLeft(area, results);
    this.#handed = { formulas, left };
    return results;
  }

  /** Adds the last returned results again, because they couldn't be written. */
  restore(): void {
    const { table } = this;
    for (const formula of this.#handed.formulas) {
      if (!table.formulas[formula]) continue;
      if (table.arrays.has(formula)) this.addArray(formula);
      else this.add(formula);
    }
    this.#left.push(...this.#handed.left);
    this.#handed = { formulas: [], left: [] };
  }

  #hand(formula: number, results: CalculatedCell[], external: ExternalValues | undefined): void {
    const { table } = this;
    const isOutdated = this.#outdated.has(formula);
    const keepsAnswer = this.#kept.has(formula);
    this.forget(formula);
    const [sheet, row, column] = [table.sheets[formula]!, table.rows[formula]!, table.columns[formula]!];
    const array = table.arrays.get(formula);
    const isAnswered = table.formulas[formula]!.description.external !== undefined;
    const detailsAt = (r: number, c: number) =>
      isAnswered ? external?.detailsOf([sheet, row, column], r - row, c - column) : undefined;
    const own = {
      ...toCalculated(sheet, row, column, table.valueOf(formula)),
      ...detailsAt(row, column),
      ...(isOutdated && { isOutdated }),
      ...(keepsAnswer && { keepsAnswer }),
    };
    const link = table.links.get(formula);
    const linked = link === undefined ? own : { ...own, link };
    results.push(array?.isDynamic ? { ...linked, spillRange: array.range } : linked);
    if (!array?.value) return;
    const [top, left, bottom, right] = array.range;
    const spillRoot = array.isDynamic ? toA1Text([row, column, row, column]) : undefined;
    for (let r = top; r <= bottom; r++) {
      for (let c = left; c <= right; c++) {
        if (r === row && c === column) continue;
        const item = toCalculated(sheet, r, c, itemInLargerArray(array.value, r - top, c - left));
        results.push({ ...item, spillRoot, ...detailsAt(r, c) });
      }
    }
  }

  #handLeft([sheet, [top, left, bottom, right]]: SheetRange, results: CalculatedCell[]): void {
    for (let row = top; row <= bottom; row++) {
      for (let column = left; column <= right; column++) {
        if (this.table.isVacated(sheet, row, column)) results.push({ path: [sheet, row, column] });
      }
    }
  }
}

/** Converts a value to the form in which its cell stores it. */
function toCalculated(sheet: number, row: number, column: number, value: Scalar): CalculatedCell {
  const path = [sheet, row, column] as const;
  if (typeof value === "number") return { path, value: String(value) };
  if (typeof value === "boolean") return { path, value: value ? "1" : "0", type: "b" };
  if (typeof value === "string") return { path, value, type: "str" };
  return value ? { path, value: value.code, type: "e", errorType: value.errorType } : { path };
}
