import { type CellPath, MAX_COLUMNS, MAX_ROWS, type Range } from "@zorvy/ranges";
import { type CalculatedCell, type FormulaResult, mergeIndexOf } from "@zorvy/sheet-operations";
import { runToEnd, type Task, toError } from "@zorvy/utils";
import { CellKind, type SpreadsheetModel } from "@zorvy/workbook";
import { EvaluationScope, type FormulaWorkbook } from "../formula/EvaluationScope.ts";
import { evaluateFormula } from "../formula/evaluateFormula.ts";
import type { Formula } from "../formula/Formula.ts";
import type { TableNode } from "../formula/FormulaNode.ts";
import { toOperand } from "../formula/toOperand.ts";
import type { ExternalValues } from "../functions/externalFunctions.ts";
import type { CellFormatInfo, PivotFilter } from "../functions/FunctionImplementation.ts";
import { ArrayValue } from "../values/ArrayValue.ts";
import { FormulaError, REF_ERROR } from "../values/FormulaError.ts";
import { toGrid } from "../values/grids.ts";
import { Reference } from "../values/Reference.ts";
import type { PlainValue, Scalar } from "../values/Value.ts";
import { convertR1C1ToA1 } from "./convertR1C1ToA1.ts";
import { FormulaCells } from "./FormulaCells.ts";
import { hashRangeValues, type KnownEntries, KnownResults } from "./KnownResults.ts";
import { storedValuesOfFile } from "./storedValuesOfFile.ts";
import { isDataTableFormula, WorkbookFormulas } from "./WorkbookFormulas.ts";

function digestOfCells(cells: Reference): string {
  return hashRangeValues(cells.range, (visit) => cells.reader.walk(cells.sheet, cells.range, visit));
}

export interface CalculationOptions {
  /** The user's language, such as "ru". */
  readonly locale: string;
  /** The current date and time as a serial number. */
  now(): number;
  /** The name of the workbook's file, which CELL returns. */
  readonly fileName?: string;
  /** Provides the values of functions that need an external service. */
  readonly external?: ExternalValues;
  /**
   * Called when a formula fails because of a bug; its result is then "#ERROR!". Without this callback, the calculation
   * fails.
   */
  onFailure?(error: Error): void;
}

export interface CalculationProgress {
  /** The cells of the formulas that must be calculated: sheet, row and column of each. */
  readonly due: Int32Array;
  readonly isAllDue: boolean;
  readonly hasChanged: boolean;
  readonly known: KnownEntries | undefined;
}

const CYCLE = FormulaError.of("#REF!", "has-cycle-ref");
const NOTHING = new ArrayValue(1, 1, [null]);
const FAILURE = FormulaError.of("#ERROR!");
/** Thrown when a formula reads a cell that must be calculated first. */
const AWAITS = Symbol("awaits another formula");
/** An array that has changed its range this often in one calculation depends on the cells that it fills. */
const MAX_SPILLS = 16;
/** Formulas that are calculated between two pauses. */
const PORTION = 16;
// The default settings for calculating cycles iteratively.
const ROUNDS = 100;
const MIN_CHANGE = 0.001;

/**
 * Calculates the formulas of a workbook. Receives each new state of the workbook, calculates everything that depends on
 * the changes, and returns the results to be written.
 */
/** A formula without its "=", and the cell that its relative references start from. */
export interface FormulaRequest {
  readonly formula: string;
  readonly cellPath: CellPath;
}

export class Calculation implements FormulaWorkbook {
  readonly reader: FormulaCells;
  now = 0;
  /** Whether all formulas have been calculated since the last `demandAll`. */
  hasCalculatedAll = false;
  readonly #options: CalculationOptions;
  readonly #formulas: WorkbookFormulas;
  readonly #scope: EvaluationScope;
  #clock = 0;
  /** The formula that is being calculated, and the one that it is waiting for. */
  #current = -1;
  #awaited = -1;
  /** The formulas of a cycle that is being calculated iteratively. */
  #round: Set<number> | undefined;
  /** How many formulas couldn't be calculated since the last `demandAll`. */
  #lacking = 0;
  readonly #spillCounts = new Map<number, number>();

  constructor(model: SpreadsheetModel, options: CalculationOptions) {
    this.#options = options;
    this.#formulas = new WorkbookFormulas(model);
    this.reader = new FormulaCells(this.#formulas, (formula) => this.#await(formula));
    this.#scope = new EvaluationScope(this);
  }

  get model(): SpreadsheetModel {
    return this.#formulas.facts.model;
  }

  get formulaCount(): number {
    return this.#formulas.table.count;
  }

  /** Whether the formulas must still be read, which is the first part of a calculation. */
  get isUnread(): boolean {
    return this.#formulas.isUnread;
  }

  /** How many formulas are known to need calculation. */
  get dueCount(): number {
    return this.#formulas.due.length;
  }

  /** Whether everything is calculated and all results have been taken. */
  get isDone(): boolean {
    return !this.#formulas.isUnread && this.#formulas.due.length === 0 && this.#formulas.results.isEmpty;
  }

  /** Marks every formula for calculation, as `fullCalcOnLoad` requires. */
  markAllDue(): void {
    this.#lacking = 0;
    this.#formulas.markAllDue();
  }

  /** Marks the formulas of some cells for calculation, because new external values for them have arrived. */
  markDue(cells: readonly CellPath[]): void {
    for (const cell of cells) this.#formulas.markDueWithReaders(this.#formulas.table.at(...cell));
  }

  /** Sets the next state of the workbook, and marks everything that depends on the changes for calculation. */
  update(model: SpreadsheetModel): void {
    this.#formulas.update(model);
  }

  /** Sets the state that results from writing the calculated values. Marks nothing for calculation. */
  accept(model: SpreadsheetModel): void {
    this.#formulas.accept(model);
  }

  /** Calculates all marked formulas. The workbook may change during the pauses. */
  *calculate(): Task<void> {
    const formulas = this.#formulas;
    while (formulas.isUnread || formulas.due.length > 0) {
      if (formulas.isUnread) {
        yield* formulas.read();
        // Lets callers measure reading and calculating separately.
        yield;
      } else yield* this.#calculateDue();
    }
    this.#spillCounts.clear();
    if (formulas.isAllDue) this.hasCalculatedAll = this.#lacking === 0;
    formulas.isAllDue = false;
  }

  /** Calculates all marked formulas without pauses. */
  run(): void {
    runToEnd(this.calculate());
  }

  /**
   * Returns the result of a formula without its "=", as if it were in `cell`: the first value, if it is an array.
   * Formulas that still need calculation are read with their previous results. Returns `undefined` if the formula needs
   * an external service.
   */
  evaluateAt(text: string, cell: CellPath): Scalar | undefined {
    const result = this.#ask(text, cell, (formula, scope) => evaluateFormula(formula, scope, true));
    return result instanceof ArrayValue ? result.at(0, 0) : result;
  }

  /** Like `evaluateAt` for several formulas, but returns `null` for errors. */
  *evaluateAll(requests: readonly FormulaRequest[]): Task<readonly PlainValue[]> {
    const values: PlainValue[] = [];
    for (const { formula, cellPath } of requests) {
      const value = this.evaluateAt(formula, cellPath) ?? null;
      values.push(value instanceof FormulaError ? null : value);
      yield;
    }
    return values;
  }

  /** Returns the target of the link that a formula without its "=" creates in `cell`, or `undefined`. */
  linkAt(text: string, cell: CellPath): string | undefined {
    return this.#ask(text, cell, (formula, scope) => {
      evaluateFormula(formula, scope, true);
      return scope.link;
    });
  }

  /**
   * Returns the complete result of a formula without its "=" in `cell`: the cells that it refers to, or the values of
   * an array. Returns `undefined` if the formula needs something that isn't available.
   */
  evaluateCompletelyAt(text: string, cell: CellPath): FormulaResult | undefined {
    return this.#ask(text, cell, (formula, scope) => {
      const found = toOperand(formula.evaluate(scope, true), scope, true);
      if (scope.lacks) return undefined;
      if (found instanceof Reference) return { cells: [found.sheet, ...found.range] };
      const values: (string | number | boolean | null)[] = [];
      toGrid(found).walk((value) => void values.push(value instanceof FormulaError ? null : value));
      return { values };
    });
  }

  #ask<Answer>(
    text: string,
    [sheet, row, column]: CellPath,
    work: (formula: Formula, scope: EvaluationScope) => Answer,
  ): Answer | undefined {
    const { library, due, isUnread } = this.#formulas;
    const formula = library.get(text, row, column);
    if (formula.description.external) return undefined;
    const scope = new EvaluationScope(this);
    scope.moveTo(sheet, row, column);
    scope.wraps = true;
    this.#current = -1;
    this.now ||= this.#options.now();
    this.reader.takesFormer = isUnread || due.length > 0;
    try {
      return work(formula, scope);
    } finally {
      this.reader.takesFormer = false;
    }
  }

  /** Returns approximately `most` results that haven't been written to the workbook yet. */
  takeResults(most = Number.POSITIVE_INFINITY): CalculatedCell[] {
    // If the sheets of the workbook have changed, known results would be written to the wrong cells.
    return this.#formulas.isUnread ? [] : this.#formulas.results.take(most, this.external);
  }

  /** Returns the last taken results to the queue, because they couldn't be written. */
  restoreResults(): void {
    this.#formulas.results.restore();
  }

  /** The state that another calculation of the same workbook needs to continue this one. */
  get progress(): CalculationProgress {
    const { due, table, isAllDue, hasChanged, known } = this.#formulas;
    const places = due.flatMap((formula) => [table.sheets[formula]!, table.rows[formula]!, table.columns[formula]!]);
    return { due: Int32Array.from(places), isAllDue, hasChanged, known: known?.entries };
  }

  /**
   * Continues the calculation of another instance. Reads the formulas immediately, which is normally the first part of
   * `calculate`.
   */
  resume({ due, isAllDue, hasChanged, known }: CalculationProgress): void {
    const formulas = this.#formulas;
    formulas.hasChanged = hasChanged;
    formulas.known = known && new KnownResults(known);
    runToEnd(formulas.read());
    if (isAllDue) this.markAllDue();
    for (let at = 0; at < due.length; at += 3) this.markDue([[due[at]!, due[at + 1]!, due[at + 2]!]]);
  }

  *#calculateDue(): Task<void> {
    const formulas = this.#formulas;
    const { order } = formulas.table;
    this.now = this.#options.now();
    const queue = formulas.due.slice().sort((a, b) => order[a]! - order[b]!);
    for (const [at, formula] of queue.entries()) {
      if (formulas.table.isDirty[formula]) this.#resolve(formula);
      if (at % PORTION !== PORTION - 1) continue;
      yield;
      if (formulas.isUnread) return;
    }
    formulas.due.splice(0, queue.length);
  }

  #await(formula: number): void {
    if (this.#round) {
      this.#round.add(formula);
      return;
    }
    this.#awaited = formula;
    throw AWAITS;
  }

  /**
   * Calculates a formula after all formulas that it depends on. Doesn't use recursion, so chains can have any length.
   */
  #resolve(first: number): void {
    const { isDirty } = this.#formulas.table;
    const waiting = new Map<number, number>();
    const stack = [first];
    while (stack.length > 0) {
      const formula = stack.at(-1)!;
      if (!isDirty[formula]) {
        stack.pop();
        continue;
      }
      try {
        this.#calculate(formula);
      } catch (thrown) {
        if (thrown !== AWAITS) {
          if (!this.#options.onFailure) throw thrown;
          this.#options.onFailure(toError(thrown));
          this.#store(formula, FAILURE);
          continue;
        }
        const awaited = this.#awaited;
        const isFirstTime = !waiting.has(formula);
        waiting.set(formula, awaited);
        const cycle = this.#findCycle(formula, waiting);
        if (cycle) this.#resolveCycle(cycle);
        else {
          if (isFirstTime) this.#pushDue(formula, stack);
          stack.push(awaited);
        }
      }
    }
  }

  /** Returns the formulas that depend on each other in a cycle with `formula`, or `undefined`. */
  #findCycle(formula: number, waiting: ReadonlyMap<number, number>): number[] | undefined {
    const { isDirty } = this.#formulas.table;
    const cycle = [formula];
    for (let next = waiting.get(formula); next !== undefined && isDirty[next]; next = waiting.get(next)) {
      if (next === formula) return cycle;
      if (cycle.length > waiting.size) return undefined;
      cycle.push(next);
    }
    return undefined;
  }

  #resolveCycle(cycle: readonly number[]): void {
    const { iterate, iterateCount = ROUNDS, iterateDelta = MIN_CHANGE } = this.model.workbook.calcPr ?? {};
    if (!iterate) {
      for (const formula of cycle) this.#storeCycle(formula);
      return;
    }
    const { table } = this.#formulas;
    // Further formulas are added if they prove to belong to the cycle.
    const round = new Set(cycle);
    this.#round = round;
    try {
      for (let count = 0, change = Number.POSITIVE_INFINITY; count < iterateCount && change >= iterateDelta; count++) {
        change = 0;
        for (const formula of round) change = Math.max(change, this.#goRound(formula));
      }
    } finally {
      this.#round = undefined;
    }
    for (const formula of round) table.isDirty[formula] = 0;
  }

  /** Calculates one formula of a cycle. Returns the absolute change of its result. */
  #goRound(formula: number): number {
    const { table } = this.#formulas;
    const before = table.valueOf(formula);
    this.#calculate(formula);
    table.isDirty[formula] = 1;
    const after = table.valueOf(formula);
    return after === before ? 0 : Math.abs(Number(after) - Number(before)) || 0;
  }

  /** An array keeps its range, because the range may be what closes the cycle. */
  #storeCycle(formula: number): void {
    const { table, results } = this.#formulas;
    const array = table.arrays.get(formula);
    if (array) table.arrays.set(formula, { ...array, value: NOTHING });
    if (array) results.addArray(formula);
    this.#store(formula, CYCLE);
  }

  /**
   * Adds all formulas that need calculation and that this formula refers to. Otherwise, it would start again for each
   * of them.
   */
  #pushDue(formula: number, stack: number[]): void {
    const { table } = this.#formulas;
    this.#formulas.eachRead(formula, (sheet, range) =>
      table.walk(sheet, range, (other) => {
        if (table.isDirty[other] && other !== formula) stack.push(other);
      }),
    );
  }

  #calculate(formula: number): void {
    const { table } = this.#formulas;
    const scope = this.#scope;
    scope.moveTo(table.sheets[formula]!, table.rows[formula]!, table.columns[formula]!);
    this.#current = formula;
    const isArray = table.isArray[formula] === 1;
    const found = evaluateFormula(table.formulas[formula]!, scope, isArray);
    if (scope.link === undefined) table.links.delete(formula);
    else table.links.set(formula, scope.link);
    const former = table.valueOf(formula);
    // An error with an `errorType` only explains why there is no result.
    const isResult = former !== null && !(former instanceof FormulaError && former.errorType);
    // The workbook contains only those cells of another file that formulas have read, and values instead of references,
    // so an error may be caused by missing data.
    if (scope.readsFile && found instanceof FormulaError) scope.lacks = true;
    const result = scope.readsFile && !isResult ? REF_ERROR : found;
    const answer = scope.lacks ? this.#storedAnswerOf(formula) : undefined;
    if (answer) {
      this.#formulas.results.addKept(formula);
      this.#storeArray(formula, answer);
    } else if (scope.lacks && isResult) this.#storeLacking(formula, former, result);
    else this.#storeFound(formula, result);
  }

  #storeFound(formula: number, result: Scalar | ArrayValue): void {
    if (result instanceof ArrayValue || this.#formulas.table.arrays.has(formula)) {
      this.#storeArray(formula, result instanceof ArrayValue ? result : new ArrayValue(1, 1, [result]));
    } else this.#store(formula, result);
  }

  /**
   * Returns the stored array that an external service has provided, or `undefined`. It must be spilled again, because
   * the cells around it may have changed.
   */
  #storedAnswerOf(formula: number): ArrayValue | undefined {
    const { table } = this.#formulas;
    if (!table.formulas[formula]!.description.external) return undefined;
    const { sheetData } = this.model.worksheet[table.sheets[formula]!]!;
    const rows = sheetData.formulaAt(table.rows[formula]!, table.columns[formula]!)?.aiSpill;
    const width = Math.max(0, ...(rows ?? []).map(({ length }) => length));
    return rows && width ? ArrayValue.from(rows.length, width, (row, column) => rows[row]![column] ?? "") : undefined;
  }

  /**
   * Keeps the result of a formula that can't be calculated as long as its inputs are unchanged, and restores it when
   * they are the same again.
   */
  #storeLacking(formula: number, former: Scalar, found: Scalar | ArrayValue): void {
    const { table, results, isAllDue, hasChanged } = this.#formulas;
    const { description } = table.formulas[formula]!;
    // The provider of external values checks itself whether they are up to date.
    if (description.external) {
      this.#store(formula, former);
      return;
    }
    this.#lacking++;
    const isTable = isDataTableFormula(table.formulas[formula]!);
    const known = isTable ? undefined : this.#knownResultOf(formula, former);
    if (isTable || known?.at(0, 0) === former) this.#store(formula, former);
    else if (known) this.#storeFound(formula, table.arrays.has(formula) ? known : known.at(0, 0));
    else this.#storeFound(formula, found);
    if (known) return;
    // The program that opens the file next will recalculate everything anyway.
    if (!hasChanged || isAllDue) return;
    this.hasCalculatedAll = false;
    results.addOutdated(formula);
  }

  #knownResultOf(formula: number, former: Scalar): ArrayValue | undefined {
    const { known, facts, table, hasChanged } = this.#formulas;
    const question = this.#formulas.inputKeyOf(formula, (sheet, range) => {
      const cells = new Reference(this.reader, sheet, range);
      return cells.rows * cells.columns === 1 ? digestOfCells(cells) : this.reader.derived(cells, digestOfCells);
    });
    // Until the workbook is edited, the stored result is correct, even if it depends on the current date.
    if (!hasChanged) known!.add(question, facts.storedValuesIn(table.sheets[formula]!, table.filledBy(formula)));
    return known!.find(question, former);
  }

  #store(formula: number, value: Scalar): void {
    const { table, results } = this.#formulas;
    table.isDirty[formula] = 0;
    table.order[formula] = table.end + ++this.#clock;
    if (table.valueOf(formula) === value) return;
    table.setValue(formula, value);
    results.add(formula);
  }

  #storeArray(formula: number, value: ArrayValue): void {
    const { table, results, graph } = this.#formulas;
    results.addArray(formula);
    const former = table.arrays.get(formula);
    if (former && !former.isDynamic) {
      table.arrays.set(formula, { ...former, value });
      this.#store(formula, value.at(0, 0));
      return;
    }
    const [sheet, row, column] = [table.sheets[formula]!, table.rows[formula]!, table.columns[formula]!];
    const range: Range = [row, column, row + value.rows - 1, column + value.columns - 1];
    const errorKind = this.#getSpillErrorKind(formula, sheet, range);
    if (errorKind) {
      // Clearing the blocking cells lets the array spill.
      if (errorKind !== "spill-overflow") graph.follow(formula, sheet, range);
      this.#fill(formula, [row, column, row, column], undefined);
      this.#store(formula, FormulaError.of("#SPILL!", errorKind));
      return;
    }
    const count = (this.#spillCounts.get(formula) ?? 0) + 1;
    this.#spillCounts.set(formula, count);
    if (count > MAX_SPILLS) this.#storeCycle(formula);
    // If the formula has read the cells that it fills, it must be calculated again.
    else if (!this.#fill(formula, range, value)) this.#store(formula, value.at(0, 0));
  }

  /**
   * Sets the range of a dynamic array. If it has changed, marks the formulas that read these cells for calculation.
   * Returns whether the array's own formula is one of them.
   */
  #fill(formula: number, range: Range, value: ArrayValue | undefined): boolean {
    const formulas = this.#formulas;
    const { table, graph, results } = formulas;
    const sheet = table.sheets[formula]!;
    const former = table.filledBy(formula);
    table.fill(formula, { range, isDynamic: true, value });
    if (former.join() === range.join()) return false;
    results.addLeft([sheet, former]);
    const both = [[sheet, former] as const, [sheet, range] as const];
    let readsItself = false;
    graph.spread(both, (reader) => {
      readsItself ||= reader === formula;
      return formulas.markDue(reader);
    });
    return readsItself;
  }

  /** Returns why an array can't fill a range, or `undefined` if it can. Its own current cells don't block it. */
  #getSpillErrorKind(formula: number, sheet: number, range: Range): string | undefined {
    if (range[2] >= MAX_ROWS || range[3] >= MAX_COLUMNS) return "spill-overflow";
    const { table } = this.#formulas;
    const worksheet = this.model.worksheet[sheet]!;
    if (mergeIndexOf(worksheet).intersects(range)) return "spill-merged";
    let isBlocked = false;
    table.walk(sheet, range, (other) => (isBlocked = other !== formula));
    if (isBlocked) return "spill-non-empty";
    const { sheetData } = worksheet;
    sheetData.walk(range, (row, column) => {
      const isOwn = table.at(sheet, row, column) === formula || table.arrayFormulaAt(sheet, row, column) === formula;
      isBlocked = !isOwn && !table.isVacated(sheet, row, column) && sheetData.kindAt(row, column) > CellKind.Blank;
      return isBlocked;
    });
    return isBlocked ? "spill-non-empty" : undefined;
  }

  // Used by formulas

  get locale(): string {
    return this.#options.locale;
  }

  get external(): ExternalValues | undefined {
    return this.#options.external;
  }

  get date1904(): boolean {
    return this.#formulas.facts.date1904;
  }

  get sheetNames(): readonly string[] {
    return this.#formulas.facts.sheetNames;
  }

  random(): number {
    return Math.random();
  }

  sheetNamed(name: string): number | undefined {
    return this.#formulas.facts.sheetNamed(name);
  }

  valuesOfFile(file: string, sheet: string | undefined, range: Range): Scalar | ArrayValue | undefined {
    return storedValuesOfFile(this.#formulas.facts.model, file, sheet, range);
  }

  definedName(name: string, sheet: number): Formula | undefined {
    return this.#formulas.facts.definedName(name, sheet);
  }

  tableCells(node: TableNode, sheet: number, row: number): Reference | undefined {
    const found = this.#formulas.facts.findTableCells(node, sheet, row);
    return found && new Reference(this.reader, ...found);
  }

  spillRange(sheet: number, row: number, column: number): Range | undefined {
    const { table } = this.#formulas;
    const array = table.arrays.get(table.at(sheet, row, column));
    return array?.isDynamic ? array.range : undefined;
  }

  follow({ sheet, range }: Reference): void {
    if (this.#current >= 0) this.#formulas.graph.follow(this.#current, sheet, range);
  }

  formulaAt(sheet: number, row: number, column: number): string | undefined {
    return this.#formulas.facts.formulaAt(sheet, row, column);
  }

  get fileName(): string {
    return this.#options.fileName ?? "";
  }

  cellFormatAt(sheet: number, row: number, column: number): CellFormatInfo {
    return this.#formulas.facts.cellFormatAt(sheet, row, column);
  }

  columnWidthAt(sheet: number, column: number): number {
    return this.#formulas.facts.columnWidthAt(sheet, column);
  }

  findPivotCell(cell: CellPath, data: string, filters: readonly PivotFilter[]): CellPath | undefined {
    return this.#formulas.facts.findPivotCell(cell, data, filters);
  }

  isRowHidden(sheet: number, row: number): boolean {
    return this.#formulas.facts.isRowHidden(sheet, row);
  }

  isRowFiltered(sheet: number, row: number): boolean {
    return this.#formulas.facts.isRowFiltered(sheet, row);
  }

  isSubtotal(sheet: number, row: number, column: number): boolean {
    const { table } = this.#formulas;
    return table.formulas[table.at(sheet, row, column)]?.description.seesRows ?? false;
  }

  resolve(text: string, isA1: boolean): Reference | undefined {
    const { row, column } = this.#scope;
    const address = isA1 ? text.trim() : convertR1C1ToA1(text.trim(), row, column);
    const value = address && this.#formulas.library.get(address, row, column).evaluate(this.#scope, true);
    return value instanceof Reference ? value : undefined;
  }
}
