import { LOST_REFERENCE } from "@zorvy/formulas";
import { formulaTextAt } from "@zorvy/instructions";
import { type CellPath, fromA1Text, limitRangeToGrid, type Range, toA1Text } from "@zorvy/ranges";
import { findArrayFormulas, findDefinedName } from "@zorvy/sheet-operations";
import type { Task } from "@zorvy/utils";
import {
  CellKind,
  type FormulaNode,
  hasSameRows,
  type SpreadsheetModel,
  type WorksheetNode,
  walkChanges,
} from "@zorvy/workbook";
import type { Formula } from "../formula/Formula.ts";
import type { CellsNode, NameNode, TableNode } from "../formula/FormulaNode.ts";
import { needsArrayFormula } from "../formula/needsArrayFormula.ts";
import { rangeOfCells } from "../formula/rangeOfCells.ts";
import { FormulaError } from "../values/FormulaError.ts";
import { DependencyGraph, type SheetRange } from "./DependencyGraph.ts";
import { FormulaLibrary } from "./FormulaLibrary.ts";
import { FormulaTable } from "./FormulaTable.ts";
import { findChangedNames, namesWithLostCells } from "./findChangedNames.ts";
import { hashRangeValues, KnownResults, removeAddresses } from "./KnownResults.ts";
import { UnwrittenResults } from "./UnwrittenResults.ts";
import { WorkbookFactsReader } from "./WorkbookFactsReader.ts";

/** Formulas that are read between two pauses. */
const PORTION = 200;
/** If more formulas than this were removed, the tables are rebuilt. */
const MAX_REMOVED = 50_000;
/** Limits the nesting of names, which can refer to each other in a cycle. */
const MAX_NAME_DEPTH = 8;

/** The formulas of a workbook, with the cells that they read, and the formulas that need calculation. */
export class WorkbookFormulas {
  readonly library = new FormulaLibrary();
  facts: WorkbookFactsReader;
  table = new FormulaTable();
  graph = new DependencyGraph(this.table);
  results = new UnwrittenResults(this.table);
  /** Collected when the formulas are read for the first time, unless another calculation has already done that. */
  known: KnownResults | undefined;
  /** The formulas that need calculation, in no particular order. */
  due: number[] = [];
  readonly #volatile = new Set<number>();
  /** Whether the tables must be rebuilt before the next calculation. */
  #isUnread = true;
  /** The last workbook whose values were correct: as opened, or when the tables were last up to date. */
  #readBefore: SpreadsheetModel | undefined;
  /** Whether the workbook has changed since it was opened. */
  hasChanged = false;
  /** Whether all formulas need calculation, or needed it until they were calculated. */
  isAllDue: boolean;
  /** Cells whose formulas were added by an edit and have no value. Needed when the tables are rebuilt. */
  readonly #typed = new Set<string>();
  /** Whether each formula of an edit is a copy of an existing one. */
  readonly #copies = new Map<Formula, boolean>();

  constructor(model: SpreadsheetModel) {
    this.facts = new WorkbookFactsReader(model, this.library);
    this.#readBefore = model;
    this.isAllDue = model.workbook.calcPr?.fullCalcOnLoad ?? false;
  }

  get isUnread(): boolean {
    return this.#isUnread;
  }

  /** Marks every formula for calculation, as `fullCalcOnLoad` requires. */
  markAllDue(): void {
    this.isAllDue = true;
    if (!this.#isUnread) this.#markAllDue();
  }

  /** Sets the next state of the workbook, and marks everything that depends on the changes for calculation. */
  update(model: SpreadsheetModel): void {
    const before = this.facts.model;
    this.facts = new WorkbookFactsReader(model, this.library);
    this.#copies.clear();
    this.hasChanged = true;
    if (this.#isUnread || this.#isTooOld(before) || !isSameList(sheetIdsOf(before), sheetIdsOf(model))) {
      this.#rememberTyped(before, model);
      // The discarded tables have results that aren't in any cell yet.
      if (!this.#isUnread && (this.due.length > 0 || !this.results.isEmpty)) this.isAllDue = true;
      if (!this.#isUnread) this.#readBefore = before;
      this.#isUnread = true;
      return;
    }
    const changed: SheetRange[] = [];
    model.worksheet.forEach((worksheet, sheet) => {
      const former = before.worksheet[sheet];
      if (!worksheet || !former || worksheet === former) return;
      if (worksheet.sheetData !== former.sheetData) this.#readChanges(sheet, former, changed);
      if (worksheet.mergeCells !== former.mergeCells) this.#takeSpills(sheet);
    });
    for (const formula of this.#changedReaders(before)) {
      this.#link(formula);
      this.markDueWithReaders(formula);
    }
    for (const formula of this.#volatile) this.markDueWithReaders(formula);
    this.#spread(changed);
  }

  /**
   * Whether most formulas in the tables were removed. Rebuilding the tables is faster then, and can be done in steps.
   */
  #isTooOld(before: SpreadsheetModel): boolean {
    const { table, facts } = this;
    let gone = table.end - table.count;
    if (table.end <= MAX_REMOVED) return false;
    for (const [sheet, { sheetData } = {}] of facts.model.worksheet.entries()) {
      const former = before.worksheet[sheet]?.sheetData;
      if (!sheetData || !former || sheetData === former) continue;
      walkChanges(former, sheetData, (row, column) => {
        if (table.at(sheet, row, column) >= 0) gone++;
        return gone > MAX_REMOVED;
      });
    }
    return gone > MAX_REMOVED;
  }

  /** Sets the state that results from writing the calculated values. Marks nothing for calculation. */
  accept(model: SpreadsheetModel): void {
    if (this.#readBefore === this.facts.model) this.#readBefore = model;
    this.facts = new WorkbookFactsReader(model, this.library);
  }

  /** Builds the tables for the current workbook. Starts again if the workbook changes in the meantime. */
  *read(): Task<void> {
    const { facts } = this;
    this.table = new FormulaTable();
    this.graph = new DependencyGraph(this.table);
    this.results = new UnwrittenResults(this.table);
    this.due = [];
    this.#volatile.clear();
    let count = 0;
    for (const [sheet, worksheet] of facts.model.worksheet.entries()) {
      if (!worksheet) continue;
      const dynamic = this.#dynamicArraysOf(sheet);
      for (const { row: top, col: column, formulas } of worksheet.sheetData.consecutiveFormulas()) {
        for (const [at, node] of formulas.entries()) {
          if (!node) continue;
          const row = top + at;
          const formula = this.#add(sheet, row, column, node, dynamic.has(`${row},${column}`));
          if (formula !== undefined && this.#typed.has(`${sheet},${row},${column}`)) this.#takeAsTyped(formula);
          if (++count % PORTION) continue;
          yield;
          if (this.facts !== facts) return;
        }
      }
    }
    const before = this.#readBefore;
    if (!this.known) {
      const known = yield* this.#learn(before ?? facts.model);
      if (this.facts !== facts) return;
      this.known = known;
    }
    if (this.due.length > 0 || (before && before !== facts.model)) {
      yield* this.graph.prepare();
      if (this.facts !== facts) return;
    }
    this.#isUnread = false;
    this.#readBefore = undefined;
    this.#typed.clear();
    if (this.isAllDue) this.#markAllDue();
    else if (before && before !== facts.model) this.#takeChangesSince(before);
    this.#takeLost();
    // In a file without stored results, every formula is already marked.
    if (this.due.length < this.table.count) this.#spread([], this.due.slice());
    for (const formula of this.#volatile) this.markDueWithReaders(formula);
  }

  /** Marks a formula and everything that depends on it for calculation. */
  markDueWithReaders(formula: number): void {
    if (this.markDue(formula)) this.#spread([], [formula]);
  }

  /**
   * Marks a formula for calculation. Returns whether its readers must be marked, too, which isn't the case if it was
   * already marked.
   */
  markDue(formula: number): boolean {
    const { isDirty, formulas } = this.table;
    if (isDirty[formula] || !formulas[formula]) return false;
    isDirty[formula] = 1;
    this.due.push(formula);
    return true;
  }

  /** Visits the cells that a formula refers to, including those of the defined names that it uses. */
  eachRead(formula: number, visit: (sheet: number, range: Range) => void): void {
    const { sheets, rows, columns, formulas } = this.table;
    const cell = { sheet: sheets[formula]!, row: rows[formula]!, column: columns[formula]! };
    this.#eachReadOf(this.facts, formulas[formula]!, cell, visit, 0);
  }

  /**
   * Returns a key for a formula and its inputs: its text and the values that it reads. `digest` returns a hash
   * for the values of a range.
   */
  inputKeyOf(formula: number, digest: (sheet: number, range: Range) => string): string {
    const { sheets, rows, columns, formulas } = this.table;
    return this.#questionIn(
      this.facts,
      formulas[formula]!,
      [sheets[formula]!, rows[formula]!, columns[formula]!],
      digest,
    );
  }

  #questionIn(
    facts: WorkbookFactsReader,
    formula: Formula,
    [sheet, row, column]: CellPath,
    digest: (sheet: number, range: Range) => string,
  ): string {
    const parts = [removeAddresses(formulaTextAt(facts.model.worksheet[sheet]!.sheetData, row, column) ?? "")];
    for (const { name } of formula.description.names) {
      parts.push(removeAddresses(findDefinedName(facts.model, name, sheet)?.v_ ?? ""));
    }
    const visit = (other: number, range: Range) => void parts.push(digest(other, range));
    this.#eachReadOf(facts, formula, { sheet, row, column }, visit, 0);
    return parts.join("|");
  }

  /** Whether a formula, or a defined name that it uses, may need something that isn't available. */
  #mayLack({ description }: Formula, sheet: number, depth = 0): boolean {
    if (description.mayLack || depth >= MAX_NAME_DEPTH) return description.mayLack;
    return description.names.some(({ name }) => {
      const named = this.facts.definedName(name.toLowerCase(), sheet);
      return named !== undefined && this.#mayLack(named, sheet, depth + 1);
    });
  }

  /** Collects the stored results of formulas that can't be calculated, with the values that they belong to. */
  *#learn(model: SpreadsheetModel): Task<KnownResults> {
    const known = new KnownResults();
    const lacking = new Set<Formula>();
    let last: Formula | undefined;
    for (const [number, formula] of this.table.formulas.entries()) {
      // Most formulas are the same as the previous one.
      if (!formula || formula === last) continue;
      last = formula;
      if (this.#mayLack(formula, this.table.sheets[number]!)) lacking.add(formula);
    }
    if (lacking.size === 0) return known;
    const facts = new WorkbookFactsReader(model, this.library);
    let count = 0;
    const digests = new Map<string, string>();
    const digest = (sheet: number, range: Range) => {
      const key = `${sheet},${range.join()}`;
      let text = digests.get(key);
      if (text === undefined)
        digests.set(key, (text = hashRangeValues(range, (visit) => facts.walk(sheet, range, visit))));
      return text;
    };
    for (const [sheet, worksheet] of model.worksheet.entries()) {
      for (const { row: top, col: column, formulas } of worksheet?.sheetData.consecutiveFormulas() ?? []) {
        for (const [at, node] of formulas.entries()) {
          if (++count % PORTION === 0) yield;
          const row = top + at;
          const text = node && node.t !== "dataTable" && formulaTextAt(worksheet!.sheetData, row, column);
          if (!text) continue;
          const formula = this.library.get(text, row, column);
          if (!lacking.has(formula) || facts.storedValueAt(sheet, row, column) === null) continue;
          known.add(
            this.#questionIn(facts, formula, [sheet, row, column], digest),
            facts.storedValuesIn(
              sheet,
              (node.t === "array" && fromA1Text(node.ref ?? "")) || [row, column, row, column],
            ),
          );
          yield;
        }
      }
    }
    return known;
  }

  #spread(changed: readonly SheetRange[], formulas?: readonly number[]): void {
    this.graph.spread(changed, (formula) => this.markDue(formula), formulas);
  }

  #markAllDue(): void {
    for (let formula = 0; formula < this.table.end; formula++) this.markDue(formula);
  }

  #rememberTyped(before: SpreadsheetModel, model: SpreadsheetModel): void {
    model.worksheet.forEach((worksheet, sheet) => {
      const former = before.worksheet[sheet];
      if (!worksheet || !former || worksheet.sheetData === former.sheetData) return;
      walkChanges(former.sheetData, worksheet.sheetData, (row, column) => {
        const { sheetData } = worksheet;
        // After an insertion, these can be all cells of a sheet, so the cheap check comes first.
        if (sheetData.kindAt(row, column) <= CellKind.Blank && sheetData.formulaAt(row, column)) {
          this.#typed.add(`${sheet},${row},${column}`);
        }
      });
    });
  }

  /**
   * If a defined name lost its cells or got them back, stored results may be wrong. Marks the formulas whose result is
   * a lost reference although all their names are valid, or vice versa.
   */
  #takeLost(): void {
    const lost = namesWithLostCells(this.facts.model, this.library);
    this.table.formulas.forEach((formula, number) => {
      const { names = [] } = formula?.description ?? {};
      if (names.length === 0) return;
      const value = this.table.valueOf(number);
      const isLost = value instanceof FormulaError && value.code === LOST_REFERENCE;
      if (isLost !== names.some(({ name }) => lost.has(name.toLowerCase()))) this.markDue(number);
    });
  }

  /**
   * After sheets were added, removed or moved, marks the formulas whose text has changed, or whose references may lead
   * to other cells.
   */
  #takeChangesSince(before: SpreadsheetModel): void {
    const [oldIds, ids] = [sheetIdsOf(before), sheetIdsOf(this.facts.model)];
    const formerSheets = ids.map((id) => before.worksheet[oldIds.indexOf(id)]);
    const changed: SheetRange[] = [];
    formerSheets.forEach((former, sheet) => {
      const worksheet = this.facts.model.worksheet[sheet];
      if (!former || !worksheet) return;
      const runs: CellSpan[] = [];
      walkChanges(former.sheetData, worksheet.sheetData, (row, column) => {
        addToRuns(runs, row, column);
        this.markDue(this.table.at(sheet, row, column));
      });
      for (const area of joined(runs)) changed.push([sheet, area]);
    });
    this.table.formulas.forEach((formula, number) => {
      // While a sheet was missing, edits may have changed cells that its formulas read.
      const isNew = !formerSheets[this.table.sheets[number]!];
      if (isNew || formula?.description.isDynamic || formula?.description.seesSheets) this.markDue(number);
    });
    for (const formula of this.#changedReaders(before)) this.markDue(formula);
    this.#spread(changed);
  }

  #dynamicArraysOf(sheet: number): Set<string> {
    const arrays = findArrayFormulas(this.facts.model, [sheet, -1, -1, -1, -1]);
    return new Set(arrays.flatMap(({ root, isDynamic }) => (isDynamic ? [`${root[0]},${root[1]}`] : [])));
  }

  #readChanges(sheet: number, former: WorksheetNode, changed: SheetRange[]): void {
    const { sheetData } = this.facts.model.worksheet[sheet]!;
    const { table } = this;
    const runs: CellSpan[] = [];
    const reshared = new Set<number | undefined>();
    const leaveCell = (row: number, column: number) => {
      addToRuns(runs, row, column);
      const old = table.at(sheet, row, column);
      if (old < 0) return;
      if (table.arrays.has(old)) changed.push([sheet, table.filledBy(old)]);
      const result = table.valueOf(old);
      const isResult = result !== null && !sheetData.formulaAt(row, column);
      // If an array formula is replaced with its results, the other cells already contain them.
      if (isResult && this.facts.storedValueAt(sheet, row, column) === result) this.#leaveCells(old);
      this.#remove(old);
    };
    walkChanges(former.sheetData, sheetData, (row, column) => {
      leaveCell(row, column);
      const formula = sheetData.formulaAt(row, column);
      if (formula?.t === "shared" && formula.v_) reshared.add(formula.si);
    });
    // The other cells of a shared formula use the text of the first one, so they don't differ in the model.
    if (reshared.size > 0) {
      sheetData.walkFormulas((row, column, { t, si }) => {
        if (t === "shared" && reshared.has(si) && table.at(sheet, row, column) >= 0) leaveCell(row, column);
      });
    }
    let dynamic: Set<string> | undefined;
    const readCell = (row: number, column: number) => {
      const spiller = table.arrayFormulaAt(sheet, row, column);
      if (spiller >= 0) this.markDueWithReaders(spiller);
      if (table.arrays.get(spiller)?.isDynamic && this.#isWritten(sheet, former, row, column))
        table.release(sheet, row, column);
      table.settle(sheet, row, column);
      const node = sheetData.formulaAt(row, column);
      if (!node && spiller < 0) this.#vacateResult(sheet, row, column);
      if (!node) return;
      if (node.t === "array") dynamic ??= this.#dynamicArraysOf(sheet);
      const added = this.#add(sheet, row, column, node, dynamic?.has(`${row},${column}`) ?? false);
      if (added === undefined) return;
      this.markDue(added);
      if (table.arrays.has(added)) changed.push([sheet, table.filledBy(added)]);
      if (table.valueOf(added) === null) this.#takeAsTyped(added);
    };
    for (const area of joined(runs)) changed.push([sheet, area]);
    for (const run of runs) for (let row = run[0]; row <= run[2]; row++) readCell(row, run[1]);
    if (hasSameRows(former.sheetData, sheetData)) return;
    for (let formula = 0; formula < table.end; formula++) {
      if (table.formulas[formula]?.description.seesRows) this.markDueWithReaders(formula);
    }
  }

  #add(sheet: number, row: number, column: number, node: FormulaNode, isDynamic: boolean): number | undefined {
    // Text that isn't a valid formula is shown as typed.
    if (node.validation_ === false) return undefined;
    const { sheetData } = this.facts.model.worksheet[sheet]!;
    const text = node.t === "dataTable" ? dataTableText(node) : formulaTextAt(sheetData, row, column);
    if (!text) return undefined;
    const { table } = this;
    const compiled = this.library.get(text, row, column);
    const { external, isVolatile, isDynamic: findsCells } = compiled.description;
    const stored = this.facts.storedValueAt(sheet, row, column);
    // The reason why an external value was missing may no longer apply.
    const errorType = stored instanceof FormulaError ? sheetData.cell(row, column)!.errorType : undefined;
    // A value that couldn't spill is still stored with the formula.
    const isUnanswered = external && errorType && !errorType.startsWith("spill-");
    const value = isUnanswered ? null : stored;
    if (node.t === "dataTable" && value === null) return undefined;
    const formula = table.add(compiled, sheet, row, column, value);
    if (node.t === "array") {
      const range = limitRangeToGrid(fromA1Text(node.ref ?? "") ?? [row, column, row, column]);
      table.fill(formula, { range, isDynamic, value: undefined });
      if (value === null) this.results.expectArray(formula);
    }
    if (node.t === "array" || external) table.isArray[formula] = 1;
    if (isVolatile) this.#volatile.add(formula);
    this.#link(formula);
    // The cells that these formulas depend on are only known after a calculation.
    const isBlocked = value instanceof FormulaError && value.code === "#SPILL!";
    if (value === null || findsCells || isBlocked) this.markDue(formula);
    return formula;
  }

  /**
   * A formula that was just typed processes whole ranges. Files mark such formulas, and copies keep the mark. So if an
   * unmarked formula has the same text as an ordinary one in the workbook, it is a copy of that one.
   */
  #takeAsTyped(formula: number): void {
    const { table, facts } = this;
    const [sheet, row, column] = [table.sheets[formula]!, table.rows[formula]!, table.columns[formula]!];
    const isArray = needsArrayFormula(
      table.formulas[formula]!.node,
      (name) => facts.definedName(name.name.toLowerCase(), sheet)?.node,
    );
    if (!isArray || table.isArray[formula] || this.#isCopy(formula)) return;
    table.isArray[formula] = 1;
    table.fill(formula, { range: [row, column, row, column], isDynamic: true, value: undefined });
  }

  #isCopy(formula: number): boolean {
    const { formulas, isArray } = this.table;
    const own = formulas[formula]!;
    let isCopy = this.#copies.get(own);
    if (isCopy === undefined) {
      isCopy = formulas.some((other, at) => other === own && !isArray[at] && this.table.valueOf(at) !== null);
      this.#copies.set(own, isCopy);
    }
    return isCopy;
  }

  /** Stops filling cells with an array. The workbook keeps their values. */
  #leaveCells(formula: number): void {
    const { table } = this;
    const [sheet, range] = [table.sheets[formula]!, table.filledBy(formula)];
    table.fill(formula, undefined);
    for (let row = range[0]; row <= range[2]; row++) {
      for (let column = range[1]; column <= range[3]; column++) {
        table.settle(sheet, row, column);
        this.#vacateResult(sheet, row, column);
      }
    }
  }

  /**
   * Whether an edit has written a value that isn't a result to a cell. Undo can do that in a cell that an array has
   * filled since.
   */
  #isWritten(sheet: number, former: WorksheetNode, row: number, column: number): boolean {
    const { sheetData } = this.facts.model.worksheet[sheet]!;
    const [before, cell] = [former.sheetData.cell(row, column), sheetData.cell(row, column)];
    if (sheetData.kindAt(row, column) <= CellKind.Blank || cell!.spillRoot) return false;
    return before?.spillRoot !== undefined || before?.t !== cell!.t || before?.v?.v_ !== cell!.v?.v_;
  }

  /** Undo can restore a cell as part of an array that no longer fills it. */
  #vacateResult(sheet: number, row: number, column: number): void {
    if (!this.facts.model.worksheet[sheet]!.sheetData.cell(row, column)?.spillRoot) return;
    this.table.vacate(sheet, row, column);
    this.results.addLeft([sheet, [row, column, row, column]]);
  }

  #remove(formula: number): void {
    this.#volatile.delete(formula);
    this.results.forget(formula);
    if (this.table.arrays.get(formula)?.isDynamic) {
      this.results.addLeft([this.table.sheets[formula]!, this.table.filledBy(formula)]);
    }
    this.table.remove(formula);
  }

  /** Adds the cells that a formula reads to the graph. */
  #link(formula: number): void {
    this.eachRead(formula, (sheet, range) => this.graph.addRange(formula, sheet, range));
  }

  #eachReadOf(
    facts: WorkbookFactsReader,
    { description }: Formula,
    cell: { readonly sheet: number; readonly row: number; readonly column: number },
    visit: (sheet: number, range: Range) => void,
    depth: number,
  ): void {
    const sheetOf = (name: string | undefined) =>
      name === undefined ? cell.sheet : facts.sheetNamed(name.toLowerCase());
    for (const node of description.cells) {
      const first = sheetOf(node.sheet);
      const last = node.lastSheet === undefined ? first : sheetOf(node.lastSheet);
      const range = rangeOfCells(node, cell.row, cell.column, depth > 0);
      if (first === undefined || last === undefined || !range) continue;
      for (let sheet = Math.min(first, last); sheet <= Math.max(first, last); sheet++) visit(sheet, range);
    }
    for (const node of description.tables) {
      const found = facts.findTableCells(node, cell.sheet, cell.row);
      if (found) visit(...found);
    }
    for (const node of description.names) {
      const named = facts.definedName(node.name.toLowerCase(), sheetOf(node.sheet) ?? cell.sheet);
      if (named && depth < MAX_NAME_DEPTH) this.#eachReadOf(facts, named, cell, visit, depth + 1);
    }
  }

  /**
   * Returns the formulas that may read other cells now, because names, tables or sheets were added, removed or changed.
   */
  #changedReaders(before: SpreadsheetModel): readonly number[] {
    const { model } = this.facts;
    const sheets = changedSheets(before, model);
    const isInOrder = isSameList(sheetIdsOf(before), sheetIdsOf(model));
    const isChanged = (sheet = "") => sheets.has(sheet.toLowerCase());
    const readsOthers = ({ sheet, lastSheet }: CellsNode) =>
      isChanged(sheet) || isChanged(lastSheet) || (lastSheet !== undefined && !isInOrder);
    const hasSameSheets = sheets.size === 0 && isInOrder;
    const changed = findChangedNames(before, model, this.library, hasSameSheets ? undefined : readsOthers);
    if (changed.size === 0 && hasSameSheets) return [];
    const isNameChanged = ({ name, sheet }: NameNode) => changed.has(name.toLowerCase()) || isChanged(sheet);
    const isTableChanged = ({ table }: TableNode) => table === undefined || changed.has(table.toLowerCase());
    return this.table.formulas.flatMap((formula, number) => {
      if (!formula) return [];
      const { cells, names, tables, isDynamic, seesSheets } = formula.description;
      const isReader = names.some(isNameChanged) || tables.some(isTableChanged) || cells.some(readsOthers);
      return isReader || isDynamic || (seesSheets && sheets.size > 0) ? [number] : [];
    });
  }

  /** Marks the dynamic arrays of a sheet for calculation, because the space around them may have changed. */
  #takeSpills(sheet: number): void {
    for (const [formula, { isDynamic }] of this.table.arrays) {
      if (isDynamic && this.table.sheets[formula] === sheet) this.markDueWithReaders(formula);
    }
  }
}

const DATA_TABLE = "_DATA.TABLE";

/** Whether a formula represents a data table, whose other cells have their own values. */
export function isDataTableFormula({ node }: Formula): boolean {
  return node.type === "call" && node.name === DATA_TABLE;
}

/**
 * Represents a data table as a call of an unsupported function, whose arguments are the cells that determine its
 * values: the input cells, and the row and column next to it. The table therefore keeps its values, and is marked as
 * outdated when its inputs change.
 */
function dataTableText({ ref = "", r1, r2 }: FormulaNode): string {
  const [top, left, bottom, right] = fromA1Text(ref) ?? [0, 0, 0, 0];
  const row = toA1Text([Math.max(top - 1, 0), Math.max(left - 1, 0), Math.max(top - 1, 0), right]);
  const column = toA1Text([top, Math.max(left - 1, 0), bottom, Math.max(left - 1, 0)]);
  return `${DATA_TABLE}(${[row, column, r1, r2].filter(Boolean).join()})`;
}

/** Consecutive cells of a column. */
type CellSpan = [top: number, column: number, bottom: number, column: number];

/** An insertion changes all cells of a sheet, but these are only a few spans. */
function addToRuns(runs: CellSpan[], row: number, column: number): void {
  const last = runs.at(-1);
  if (last && last[1] === column && last[2] === row - 1) last[2] = row;
  else runs.push([row, column, row, column]);
}

/** Joins spans of the same rows in adjacent columns, so that sorted rows are searched for as one area. */
function joined(runs: readonly CellSpan[]): CellSpan[] {
  const areas: CellSpan[] = [];
  for (const run of runs) {
    const last = areas.at(-1);
    if (last && last[0] === run[0] && last[2] === run[2] && last[3] === run[1] - 1) last[3] = run[3];
    else areas.push([...run]);
  }
  return areas;
}

function isSameList(first: readonly unknown[], second: readonly unknown[]): boolean {
  return first.length === second.length && first.every((item, at) => item === second[at]);
}

function sheetIdsOf({ workbook }: SpreadsheetModel): (number | undefined)[] {
  return workbook.sheets.sheet.map(({ sheetId }) => sheetId);
}

/** Returns the lowercase names of sheets that were added, removed or renamed, or that now belong to another sheet. */
function changedSheets(before: SpreadsheetModel, after: SpreadsheetModel): Set<string> {
  if (before.workbook.sheets.sheet === after.workbook.sheets.sheet) return new Set();
  const [old, current] = [before, after].map(
    ({ workbook }) =>
      new Map(workbook.sheets.sheet.map(({ name = "", sheetId }) => [name.toLowerCase(), `${sheetId} ${name}`])),
  ) as [Map<string, string>, Map<string, string>];
  return new Set([...old.keys(), ...current.keys()].filter((name) => old.get(name) !== current.get(name)));
}
