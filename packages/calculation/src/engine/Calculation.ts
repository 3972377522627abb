import { formulaTextAt } from "@zorvy/instructions";
import {
  type CellPath,
  fromA1Text,
  limitRangeToGrid,
  MAX_COLUMNS,
  MAX_ROWS,
  type Range,
  toA1Text,
} from "@zorvy/ranges";
import { arraysIn, type CalculatedCell, mergeIndexOf } from "@zorvy/sheet-operations";
import { CellKind, type FormulaNode, hasSameRows, type SpreadsheetModel, walkChanges } from "@zorvy/workbook";
import type { CellReader } from "../CellReader.ts";
import { cellsAt } from "../formula/compileNode.ts";
import { evaluate } from "../formula/evaluate.ts";
import type { Formula } from "../formula/Formula.ts";
import type { TableNode } from "../formula/FormulaNode.ts";
import { type FormulaWorkbook, Scope } from "../formula/Scope.ts";
import { itemOf } from "../formula/settle.ts";
import type { ExternalAnswers } from "../functions/external.ts";
import type { CellLook } from "../functions/FunctionBody.ts";
import { ArrayValue } from "../values/ArrayValue.ts";
import { FormulaError } from "../values/FormulaError.ts";
import { Reference } from "../values/Reference.ts";
import type { Scalar } from "../values/Value.ts";
import { type Area, DependencyGraph } from "./DependencyGraph.ts";
import { FormulaLibrary } from "./FormulaLibrary.ts";
import { FormulaTable } from "./FormulaTable.ts";
import { WorkbookView } from "./WorkbookView.ts";

export interface CalculationOptions {
  /** The user's language, such as "ru". */
  readonly locale: string;
  /** The present moment as a day and its fraction. */
  now(): number;
  /** The workbook's file, which CELL names. */
  readonly fileName?: string;
  /** Who answers the functions whose values come from outside. */
  readonly external?: ExternalAnswers;
}

const CYCLE = FormulaError.of("#REF!", "has-cycle-ref");
/** Thrown where a formula reads a cell that has to be calculated first. */
const AWAITS = Symbol("awaits another formula");
/** An array that takes other cells so often in one run depends on the cells that it fills. */
const MOST_SPILLS = 16;
/** So many formulas may be gone before the tables are made anew. */
const MOST_GONE = 50_000;

/**
 * The formulas of a workbook and their results. It takes each new state of the workbook, finds what has to be calculated anew,
 * and works that out step by step.
 */
export class Calculation implements FormulaWorkbook {
  readonly reader: CellReader;
  readonly locale: string;
  now = 0;
  readonly #options: CalculationOptions;
  readonly #library = new FormulaLibrary();
  readonly #scope: Scope;
  #view: WorkbookView;
  #table = new FormulaTable();
  #graph = new DependencyGraph(this.#table);
  /** The formulas to calculate, in a likely order. */
  #queue: number[] = [];
  #queueAt = 0;
  #clock = 0;
  /** The formula that is being calculated, and the one that it awaits. */
  #current = -1;
  #awaited = -1;
  readonly #volatile = new Set<number>();
  readonly #followed = new Map<number, Set<string>>();
  readonly #spillCounts = new Map<number, number>();
  /** Formulas whose results the workbook doesn't have yet, and cells that arrays have left. */
  #news: number[] = [];
  readonly #newArrays = new Set<number>();
  #left: Area[] = [];

  constructor(model: SpreadsheetModel, options: CalculationOptions) {
    this.#options = options;
    this.locale = options.locale;
    this.#view = new WorkbookView(model, this.#library);
    this.reader = {
      valueAt: (sheet, row, column) => this.#valueAt(sheet, row, column),
      walk: (sheet, range, visit) => this.#walk(sheet, range, visit),
      lastCell: (sheet) => this.#lastCell(sheet),
      derived: (cells, make) => this.#graph.derived(cells, make),
    };
    this.#scope = new Scope(this);
    this.#readAll();
    this.#takeVolatile();
  }

  get model(): SpreadsheetModel {
    return this.#view.model;
  }

  get formulaCount(): number {
    return this.#table.count;
  }

  /** Makes every formula due, as `fullCalcOnLoad` asks for. */
  demandAll(): void {
    for (let formula = 0; formula < this.#table.end; formula++) this.#take(formula);
  }

  /** Takes the next state of the workbook. What depends on its changes is due then. */
  update(model: SpreadsheetModel): void {
    const before = this.#view.model;
    this.#view = new WorkbookView(model, this.#library);
    this.#queue.splice(0, this.#queueAt);
    this.#queueAt = 0;
    const hasSameNames = before.workbook.definedNames === model.workbook.definedNames;
    const tablesOf = ({ worksheet }: SpreadsheetModel) => worksheet.map((sheet) => sheet?.tableParts);
    const hasSameTables = isSameList(tablesOf(before), tablesOf(model));
    const sheetNamesOf = ({ workbook }: SpreadsheetModel) => workbook.sheets.sheet.map(({ name }) => name);
    if (!isSameList(sheetNamesOf(before), sheetNamesOf(model)) || this.#table.end - this.#table.count > MOST_GONE) {
      this.#readAll();
      this.demandAll();
      return;
    }
    const changed: Area[] = [];
    model.worksheet.forEach((worksheet, sheet) => {
      const former = before.worksheet[sheet];
      if (!worksheet || !former || worksheet === former) return;
      if (worksheet.sheetData !== former.sheetData) this.#readChanges(sheet, former.sheetData, changed);
      if (worksheet.mergeCells !== former.mergeCells) this.#takeSpills(sheet);
    });
    if (!hasSameNames || !hasSameTables) this.#relinkNames();
    this.#takeVolatile();
    this.#spread(changed);
  }

  /** Makes the formulas of some cells due, since there are new answers for them. */
  demand(cells: readonly CellPath[]): void {
    for (const [sheet, row, column] of cells) this.#takeWithReaders(this.#table.at(sheet, row, column));
  }

  /** The same for the state that the calculation's own results have made. Nothing is due for that. */
  accept(model: SpreadsheetModel): void {
    this.#view = new WorkbookView(model, this.#library);
  }

  get hasWork(): boolean {
    return this.#queue.length > 0;
  }

  /** Works out what is due until `isTimeOver` says so. Answers whether all is done. */
  run(isTimeOver: () => boolean = () => false): boolean {
    if (this.#queueAt === 0) this.#begin();
    while (this.#queueAt < this.#queue.length) {
      const formula = this.#queue[this.#queueAt++]!;
      if (this.#table.isDirty[formula]) this.#resolve(formula);
      if (this.#queueAt % 64 === 0 && isTimeOver()) return false;
    }
    this.#queue = [];
    this.#queueAt = 0;
    this.#spillCounts.clear();
    return true;
  }

  /** The results that the workbook doesn't have yet. */
  takeResults(): CalculatedCell[] {
    const table = this.#table;
    const results: CalculatedCell[] = [];
    for (const formula of this.#news) {
      if (!table.isNew[formula]) continue;
      table.isNew[formula] = 0;
      const [sheet, row, column] = [table.sheets[formula]!, table.rows[formula]!, table.columns[formula]!];
      const array = table.arrays.get(formula);
      const path = [sheet, row, column] as const;
      const external = table.formulas[formula]!.description.external && this.external;
      const detailsAt = (r: number, c: number) => external?.detailsOf(path, r - row, c - column);
      const own = { path, ...toStored(table.valueOf(formula)), ...detailsAt(row, column) };
      results.push(array?.isDynamic ? { ...own, spillRange: array.range } : own);
      if (!array?.value) continue;
      const [top, left, bottom, right] = array.range;
      const spillRoot = array.isDynamic ? toA1Text([row, column, row, column]) : undefined;
      for (let r = top; r <= bottom; r++) {
        for (let c = left; c <= right; c++) {
          if (r === row && c === column) continue;
          const value = toStored(itemOf(array.value, r - top, c - left));
          results.push({ path: [sheet, r, c], ...value, spillRoot, ...detailsAt(r, c) });
        }
      }
    }
    for (const [sheet, range] of this.#left) {
      for (let r = range[0]; r <= range[2]; r++) {
        for (let c = range[1]; c <= range[3]; c++) {
          if (table.isVacated(sheet, r, c)) results.push({ path: [sheet, r, c] });
          table.settle(sheet, r, c);
        }
      }
    }
    this.#news = [];
    this.#newArrays.clear();
    this.#left = [];
    return results;
  }

  #begin(): void {
    this.now = this.#options.now();
    const { order } = this.#table;
    this.#queue.sort((a, b) => order[a]! - order[b]!);
  }

  // The workbook and its formulas

  #readAll(): void {
    this.#table = new FormulaTable();
    this.#graph = new DependencyGraph(this.#table);
    this.#queue = [];
    this.#queueAt = 0;
    this.#left = [];
    this.#news = [];
    for (const known of [this.#volatile, this.#followed, this.#newArrays]) known.clear();
    this.#view.model.worksheet.forEach((worksheet, sheet) => {
      const dynamic = this.#dynamicArraysOf(sheet);
      worksheet?.sheetData.walkFormulas((row, column, node) =>
        this.#addFormula(sheet, row, column, node, dynamic.has(`${row},${column}`)),
      );
    });
    this.#spread([], this.#queue);
  }

  #dynamicArraysOf(sheet: number): Set<string> {
    const arrays = arraysIn(this.#view.model, [sheet, -1, -1, -1, -1]);
    return new Set(arrays.flatMap(({ root, isDynamic }) => (isDynamic ? [`${root[0]},${root[1]}`] : [])));
  }

  #readChanges(sheet: number, former: Parameters<typeof walkChanges>[0], changed: Area[]): void {
    const cells = this.#view.model.worksheet[sheet]!.sheetData;
    const table = this.#table;
    let dynamic: Set<string> | undefined;
    walkChanges(former, cells, (row, column) => {
      changed.push([sheet, [row, column, row, column]]);
      const old = table.at(sheet, row, column);
      if (old >= 0) {
        if (table.arrays.has(old)) changed.push([sheet, table.filledBy(old)]);
        this.#removeFormula(old);
      }
      const spiller = table.spillerOf(sheet, row, column);
      if (spiller >= 0) this.#takeWithReaders(spiller);
      table.settle(sheet, row, column);
      const node = cells.formulaAt(row, column);
      if (!node) return;
      if (node.t === "array") dynamic ??= this.#dynamicArraysOf(sheet);
      const added = this.#addFormula(sheet, row, column, node, dynamic?.has(`${row},${column}`) ?? false);
      if (added === undefined) return;
      this.#take(added);
      // One that was typed just now works on whole ranges. Files mark those that do.
      if (table.valueOf(added) === null) table.isArray[added] = 1;
    });
    if (!hasSameRows(former, cells)) {
      for (let formula = 0; formula < table.end; formula++) {
        if (table.formulas[formula]?.description.seesRows) this.#takeWithReaders(formula);
      }
    }
  }

  /** Makes a formula due, and whatever depends on it. */
  #takeWithReaders(formula: number): void {
    if (this.#take(formula)) this.#spread([], [formula]);
  }

  #addFormula(sheet: number, row: number, column: number, node: FormulaNode, isDynamic: boolean): number | undefined {
    // A data table's values are kept.
    if (node.t === "dataTable") return undefined;
    const text = formulaTextAt(this.#view.model.worksheet[sheet]!.sheetData, row, column);
    if (!text) return undefined;
    const table = this.#table;
    const value = this.#view.storedValueAt(sheet, row, column);
    const formula = table.add(this.#library.get(text, row, column), sheet, row, column, value);
    if (node.t === "array") {
      const range = limitRangeToGrid(fromA1Text(node.ref ?? "") ?? [row, column, row, column]);
      table.isArray[formula] = 1;
      table.fill(formula, { range, isDynamic, value: undefined });
    }
    this.#link(formula);
    if (table.formulas[formula]!.description.external) table.isArray[formula] = 1;
    if (table.formulas[formula]!.description.isVolatile) this.#volatile.add(formula);
    if (value === null) this.#take(formula);
    return formula;
  }

  #removeFormula(formula: number): void {
    this.#volatile.delete(formula);
    this.#followed.delete(formula);
    this.#newArrays.delete(formula);
    this.#table.isNew[formula] = 0;
    const array = this.#table.arrays.get(formula);
    if (array?.isDynamic) this.#left.push([this.#table.sheets[formula]!, array.range]);
    this.#table.remove(formula);
  }

  /** Enters what a formula reads into the graph. */
  #link(formula: number): void {
    this.#eachRead(formula, (sheet, range) => this.#graph.addRange(formula, sheet, range));
  }

  /** Visits the cells that a formula names, and those behind the names that it uses. */
  #eachRead(formula: number, visit: (sheet: number, range: Range) => void): void {
    const { sheets, rows, columns, formulas } = this.#table;
    this.#scope.moveTo(sheets[formula]!, rows[formula]!, columns[formula]!);
    this.#eachReadOf(formulas[formula]!, visit, 0);
  }

  #eachReadOf({ description }: Formula, visit: (sheet: number, range: Range) => void, depth: number): void {
    const { sheet, row } = this.#scope;
    const sheetOf = (name: string | undefined) => (name === undefined ? sheet : this.sheetNamed(name.toLowerCase()));
    for (const node of description.cells) {
      const first = sheetOf(node.sheet);
      const last = node.lastSheet === undefined ? first : sheetOf(node.lastSheet);
      if (first === undefined || last === undefined) continue;
      for (let at = Math.min(first, last); at <= Math.max(first, last); at++) {
        const cells = cellsAt(node, at, this.#scope);
        if (cells instanceof Reference) visit(at, cells.range);
      }
    }
    for (const node of description.tables) {
      const found = this.#view.findTableCells(node, sheet, row);
      if (found) visit(...found);
    }
    for (const node of description.names) {
      const named = this.definedName(node.name.toLowerCase(), sheetOf(node.sheet) ?? sheet);
      // A name may lead back to itself.
      if (!named || depth > 8) continue;
      this.#scope.wraps = true;
      this.#eachReadOf(named, visit, depth + 1);
      this.#scope.wraps = false;
    }
  }

  /** After a change of names or tables, whatever uses one is read anew. */
  #relinkNames(): void {
    const { end, formulas } = this.#table;
    for (let formula = 0; formula < end; formula++) {
      const description = formulas[formula]?.description;
      if (!description || description.names.length + description.tables.length === 0) continue;
      this.#link(formula);
      this.#takeWithReaders(formula);
    }
  }

  /** Makes a formula due, unless it is already. Answers whether its readers are due too then. */
  #take(formula: number): boolean {
    const table = this.#table;
    if (table.isDirty[formula] || !table.formulas[formula]) return false;
    table.isDirty[formula] = 1;
    this.#queue.push(formula);
    return true;
  }

  #takeVolatile(): void {
    for (const formula of this.#volatile) this.#takeWithReaders(formula);
  }

  /** The arrays of a sheet may fit now, or no longer. */
  #takeSpills(sheet: number): void {
    for (const [formula, { isDynamic }] of this.#table.arrays) {
      if (isDynamic && this.#table.sheets[formula] === sheet) this.#takeWithReaders(formula);
    }
  }

  #spread(changed: readonly Area[], formulas?: readonly number[]): void {
    this.#graph.spread(changed, (formula) => this.#take(formula), formulas);
  }

  // The values of cells

  #valueAt(sheet: number, row: number, column: number): Scalar {
    const table = this.#table;
    const own = table.at(sheet, row, column);
    if (own >= 0) {
      if (table.isDirty[own]) this.#await(own);
      return table.valueOf(own);
    }
    const spiller = table.spillerOf(sheet, row, column);
    if (spiller >= 0) {
      if (table.isDirty[spiller]) this.#await(spiller);
      const { value, range } = table.arrays.get(spiller)!;
      if (value) return itemOf(value, row - range[0], column - range[1]);
    }
    return table.isVacated(sheet, row, column) ? null : this.#view.storedValueAt(sheet, row, column);
  }

  #await(formula: number): never {
    this.#awaited = formula;
    throw AWAITS;
  }

  #walk(sheet: number, range: Range, visit: (value: Scalar, row: number, column: number) => boolean | void): void {
    const visitCell = (row: number, column: number) => {
      const value = this.#valueAt(sheet, row, column);
      return value !== null && visit(value, row, column);
    };
    const cells = this.#view.model.worksheet[sheet]?.sheetData;
    if (!this.#hasUnwrittenArrays(sheet)) {
      cells?.walk(range, visitCell, { byColumns: range[1] === range[3] });
      return;
    }
    // The workbook may not have the cells of new arrays yet.
    const places = new Set<number>();
    cells?.walk(range, (row, column) => void places.add(row * MAX_COLUMNS + column));
    this.#table.walkCells(sheet, range, (row, column) => void places.add(row * MAX_COLUMNS + column));
    for (const place of [...places].sort((a, b) => a - b)) {
      if (visitCell(Math.floor(place / MAX_COLUMNS), place % MAX_COLUMNS)) return;
    }
  }

  #hasUnwrittenArrays(sheet: number): boolean {
    for (const formula of this.#newArrays) if (this.#table.sheets[formula] === sheet) return true;
    return false;
  }

  #lastCell(sheet: number): readonly [number, number] {
    const area = this.#view.model.worksheet[sheet]?.sheetData.usedArea;
    let [row, column] = area ? [area[2], area[3]] : [-1, -1];
    for (const formula of this.#newArrays) {
      const array = this.#table.sheets[formula] === sheet ? this.#table.arrays.get(formula) : undefined;
      if (array) [row, column] = [Math.max(row, array.range[2]), Math.max(column, array.range[3])];
    }
    return [row, column];
  }

  // Calculating

  /** Calculates a formula, and before it those that it turns out to need. No chain of them is too long for the stack. */
  #resolve(first: number): void {
    const { isDirty } = this.#table;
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
        stack.pop();
      } catch (thrown) {
        if (thrown !== AWAITS) throw thrown;
        const awaited = this.#awaited;
        const isFirstTime = !waiting.has(formula);
        waiting.set(formula, awaited);
        const cycle = this.#findCycle(formula, waiting);
        if (cycle) for (const member of cycle) this.#store(member, CYCLE);
        else {
          if (isFirstTime) this.#pushUnready(formula, stack);
          stack.push(awaited);
        }
      }
    }
  }

  /** The formulas that await each other in a ring, if this one does. */
  #findCycle(formula: number, waiting: ReadonlyMap<number, number>): number[] | undefined {
    const cycle = [formula];
    for (let next = waiting.get(formula); next !== undefined && this.#table.isDirty[next]; next = waiting.get(next)) {
      if (next === formula) return cycle;
      if (cycle.length > waiting.size) return undefined;
      cycle.push(next);
    }
    return undefined;
  }

  /** All that a formula names and that is due: to find them out one after another, it would begin anew each time. */
  #pushUnready(formula: number, stack: number[]): void {
    const { isDirty } = this.#table;
    this.#eachRead(formula, (sheet, range) =>
      this.#table.walk(sheet, range, (other) => {
        if (isDirty[other] && other !== formula) stack.push(other);
      }),
    );
  }

  #calculate(formula: number): void {
    const { sheets, rows, columns, formulas, isArray, arrays } = this.#table;
    const scope = this.#scope;
    scope.moveTo(sheets[formula]!, rows[formula]!, columns[formula]!);
    this.#current = formula;
    const result = evaluate(formulas[formula]!, scope, isArray[formula] === 1);
    const former = this.#table.valueOf(formula);
    // What we have no means to work out keeps the result that it has. An error that only says why there is none is no result.
    const isResult = former !== null && !(former instanceof FormulaError && former.errorType);
    if (scope.lacks && isResult) this.#store(formula, former);
    else if (result instanceof ArrayValue || arrays.has(formula) || (scope.usesRanges && isArray[formula]))
      this.#storeArray(formula, result);
    else this.#store(formula, result);
  }

  #store(formula: number, value: Scalar): void {
    const table = this.#table;
    table.isDirty[formula] = 0;
    table.order[formula] = table.end + ++this.#clock;
    if (table.valueOf(formula) === value) return;
    table.setValue(formula, value);
    this.#addNews(formula);
  }

  #addNews(formula: number): void {
    if (this.#table.isNew[formula]) return;
    this.#table.isNew[formula] = 1;
    this.#news.push(formula);
  }

  #storeArray(formula: number, result: Scalar | ArrayValue): void {
    const table = this.#table;
    const value = result instanceof ArrayValue ? result : new ArrayValue(1, 1, [result]);
    const former = table.arrays.get(formula);
    this.#addNews(formula);
    this.#newArrays.add(formula);
    if (former && !former.isDynamic) {
      table.arrays.set(formula, { ...former, value });
      this.#store(formula, value.at(0, 0));
      return;
    }
    const [sheet, row, column] = [table.sheets[formula]!, table.rows[formula]!, table.columns[formula]!];
    const range: Range = [row, column, row + value.rows - 1, column + value.columns - 1];
    const obstacle = this.#obstacleOf(formula, sheet, range);
    if (obstacle) {
      // Clearing the obstacle lets it spill.
      if (obstacle !== "spill-overflow") this.#graph.addRange(formula, sheet, range);
      this.#fill(formula, [row, column, row, column], undefined);
      this.#store(formula, FormulaError.of("#SPILL!", obstacle));
      return;
    }
    const count = (this.#spillCounts.get(formula) ?? 0) + 1;
    const isEndless = count > MOST_SPILLS;
    if (!isEndless && this.#fill(formula, range, value)) this.#spillCounts.set(formula, count);
    this.#store(formula, isEndless ? CYCLE : value.at(0, 0));
  }

  /** Gives a dynamic array its cells. If they are others than before, which it answers, whoever reads them is due. */
  #fill(formula: number, range: Range, value: ArrayValue | undefined): boolean {
    const table = this.#table;
    const sheet = table.sheets[formula]!;
    const former = table.filledBy(formula);
    table.fill(formula, { range, isDynamic: true, value });
    if (former.join() === range.join()) return false;
    this.#left.push([sheet, former]);
    const both: Area[] = [
      [sheet, former],
      [sheet, range],
    ];
    this.#graph.spread(both, (reader) => reader !== formula && this.#take(reader));
    return true;
  }

  /** Why an array can't fill a range, if it can't. Its own cells and those that it had are no obstacle. */
  #obstacleOf(formula: number, sheet: number, range: Range): string | undefined {
    if (range[2] >= MAX_ROWS || range[3] >= MAX_COLUMNS) return "spill-overflow";
    const worksheet = this.#view.model.worksheet[sheet]!;
    if (mergeIndexOf(worksheet).meets(range)) return "spill-merged";
    const table = this.#table;
    let isBlocked = false;
    table.walk(sheet, range, (other) => (isBlocked = other !== formula));
    if (isBlocked) return "spill-non-empty";
    const { sheetData } = worksheet;
    sheetData.walk(range, (row, column) => {
      const isOwn = table.at(sheet, row, column) === formula || table.spillerOf(sheet, row, column) === formula;
      isBlocked = !isOwn && !table.isVacated(sheet, row, column) && sheetData.kindAt(row, column) > CellKind.Blank;
      return isBlocked;
    });
    return isBlocked ? "spill-non-empty" : undefined;
  }

  // What formulas ask of the workbook

  get external(): ExternalAnswers | undefined {
    return this.#options.external;
  }

  get date1904(): boolean {
    return this.#view.date1904;
  }

  get sheetNames(): readonly string[] {
    return this.#view.sheetNames;
  }

  random(): number {
    return Math.random();
  }

  sheetNamed(name: string): number | undefined {
    return this.#view.sheetNamed(name);
  }

  definedName(name: string, sheet: number): Formula | undefined {
    return this.#view.definedName(name, sheet);
  }

  tableCells(node: TableNode, sheet: number, row: number): Reference | undefined {
    const found = this.#view.findTableCells(node, sheet, row);
    return found && new Reference(this.reader, ...found);
  }

  spillRange(sheet: number, row: number, column: number): Range | undefined {
    const array = this.#table.arrays.get(this.#table.at(sheet, row, column));
    return array?.isDynamic ? array.range : undefined;
  }

  follow({ sheet, range }: Reference): void {
    const formula = this.#current;
    const followed = this.#followed.get(formula) ?? new Set();
    this.#followed.set(formula, followed);
    const key = `${sheet},${range.join()}`;
    if (followed.has(key)) return;
    followed.add(key);
    this.#graph.addRange(formula, sheet, range);
  }

  formulaAt(sheet: number, row: number, column: number): string | undefined {
    return this.#view.formulaAt(sheet, row, column);
  }

  get fileName(): string {
    return this.#options.fileName ?? "";
  }

  lookAt(sheet: number, row: number, column: number): CellLook {
    return this.#view.lookAt(sheet, row, column);
  }

  columnWidthAt(sheet: number, column: number): number {
    return this.#view.columnWidthAt(sheet, column);
  }

  isRowHidden(sheet: number, row: number): boolean {
    return this.#view.isRowHidden(sheet, row);
  }

  isRowFiltered(sheet: number, row: number): boolean {
    return this.#view.isRowFiltered(sheet, row);
  }

  isSubtotal(sheet: number, row: number, column: number): boolean {
    return this.#table.formulas[this.#table.at(sheet, row, column)]?.description.seesRows ?? false;
  }

  resolve(text: string, isA1: boolean): Reference | undefined {
    const { row, column } = this.#scope;
    const address = isA1 ? text.trim() : fromRowColumnText(text.trim(), row, column);
    const value = address && this.#library.get(address, row, column).evaluate(this.#scope, true);
    return value instanceof Reference ? value : undefined;
  }
}

function isSameList(first: readonly unknown[], second: readonly unknown[]): boolean {
  return first.length === second.length && first.every((item, at) => item === second[at]);
}

/** A value as cells hold it. */
function toStored(value: Scalar): Pick<CalculatedCell, "value" | "type" | "errorType"> {
  if (typeof value === "number") return { value: String(value) };
  if (typeof value === "boolean") return { value: value ? "1" : "0", type: "b" };
  if (typeof value === "string") return { value, type: "str" };
  return value ? { value: value.code, type: "e", errorType: value.errorType } : { value: "0" };
}

/** Reads the notation that counts columns too: "R[-1]C2", "R1C1:R5C3". */
function fromRowColumnText(text: string, row: number, column: number): string | undefined {
  const [, sheet = "", cells = ""] = /^(.*!)?([^!]*)$/.exec(text) ?? [];
  const corners = cells.split(":").map((corner) => {
    const [, r, c] = /^R(\[-?\d+\]|\d+)?C(\[-?\d+\]|\d+)?$/i.exec(corner) ?? [undefined, null, null];
    if (r === null || c === null) return undefined;
    const place = (part: string | undefined, own: number) =>
      part === undefined ? own : part.startsWith("[") ? own + Number(part.slice(1, -1)) : Number(part) - 1;
    const [top, left] = [place(r, row), place(c, column)];
    return top >= 0 && left >= 0 && top < MAX_ROWS && left < MAX_COLUMNS ? toA1Text([top, left, top, left]) : undefined;
  });
  return corners.includes(undefined) ? undefined : sheet + corners.join(":");
}
