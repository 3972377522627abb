import { toA1Text } from "@zorvy/ranges";
import type { CalculatedCell } from "@zorvy/sheet-operations";
import { itemOf } from "../formula/settle.ts";
import type { ExternalAnswers } from "../functions/external.ts";
import type { Scalar } from "../values/Value.ts";
import type { Area } from "./DependencyGraph.ts";
import type { FormulaTable } from "./FormulaTable.ts";

const NONE: ReadonlySet<number> = new Set();

/** The results that the workbook doesn't have yet. */
export class UnwrittenResults {
  #formulas: number[] = [];
  /** For each sheet, the formulas among them whose arrays may fill cells that the workbook lacks. */
  readonly #arrays = new Map<number, Set<number>>();
  /** The formulas that have kept a former value, though it may be wrong by now. */
  readonly #outdated = new Set<number>();
  /** The formulas that go on with an answer from outside which their cells have. */
  readonly #kept = new Set<number>();
  /** Cells that arrays have left. */
  #left: Area[] = [];

  /** What was handed over last. */
  #handed: { readonly formulas: readonly number[]; readonly left: readonly Area[] } = { formulas: [], left: [] };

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

  /** Knows of an array before it is calculated. */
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

  addLeft(area: Area): void {
    this.#left.push(area);
  }

  forget(formula: number): void {
    this.table.isNew[formula] = 0;
    this.#arrays.get(this.table.sheets[formula]!)?.delete(formula);
    this.#outdated.delete(formula);
    this.#kept.delete(formula);
  }

  /** The arrays of a sheet that may fill cells which the workbook lacks. */
  arraysOn(sheet: number): ReadonlySet<number> {
    return this.#arrays.get(sheet) ?? NONE;
  }

  /** Hands over about so many cells, and is then done with them. What is due again stays until it is calculated. */
  take(most: number, external?: ExternalAnswers): CalculatedCell[] {
    const { table } = this;
    const results: CalculatedCell[] = [];
    const waiting: number[] = [];
    // In the order of their numbers, which go down each column: so cells are written most quickly.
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

  /** Has what was handed over last again: whoever took it couldn't write it. */
  putBack(): void {
    const { table } = this;
    for (const formula of this.#handed.formulas) {
      if (!table.formulas[formula]) continue;
      if (table.arrays.has(formula)) this.addArray(formula);
      else this.add(formula);
    }
    this.#left.push(...this.#handed.left);
    this.#handed = { formulas: [], left: [] };
  }

  #hand(formula: number, results: CalculatedCell[], external: ExternalAnswers | undefined): void {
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
        const item = toCalculated(sheet, r, c, itemOf(array.value, r - top, c - left));
        results.push({ ...item, spillRoot, ...detailsAt(r, c) });
      }
    }
  }

  #handLeft([sheet, [top, left, bottom, right]]: Area, results: CalculatedCell[]): void {
    for (let row = top; row <= bottom; row++) {
      for (let column = left; column <= right; column++) {
        if (this.table.isVacated(sheet, row, column)) results.push({ path: [sheet, row, column] });
      }
    }
  }
}

/** A value as its cell holds it. */
function toCalculated(sheet: number, row: number, column: number, value: Scalar): CalculatedCell {
  const path = [sheet, row, column] as const;
  if (typeof value === "number") return { path, value: String(value) };
  if (typeof value === "boolean") return { path, value: value ? "1" : "0", type: "b" };
  if (typeof value === "string") return { path, value, type: "str" };
  return value ? { path, value: value.code, type: "e", errorType: value.errorType } : { path };
}
