import { LOST_REFERENCE } from "@zorvy/formulas";
import { formulaTextAt } from "@zorvy/instructions";
import { type CellPath, fromA1Text, limitRangeToGrid, type Range, toA1Text } from "@zorvy/ranges";
import { arraysIn, findDefinedName } from "@zorvy/sheet-operations";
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
import { needsArrays } from "../formula/needsArrays.ts";
import { rangeOfCells } from "../formula/rangeOfCells.ts";
import { FormulaError } from "../values/FormulaError.ts";
import { changedNames, lostNames } from "./changedNames.ts";
import { type Area, DependencyGraph } from "./DependencyGraph.ts";
import { FormulaLibrary } from "./FormulaLibrary.ts";
import { FormulaTable } from "./FormulaTable.ts";
import { digestOf, KnownResults, withoutAddresses } from "./KnownResults.ts";
import { UnwrittenResults } from "./UnwrittenResults.ts";
import { WorkbookFactsReader } from "./WorkbookFactsReader.ts";

/** So many formulas are read between two pauses. */
const PORTION = 200;
/** So many formulas may be gone before the tables are made anew. */
const MOST_GONE = 50_000;
/** Names can lead to names, and in the end back to themselves. */
const DEEPEST_NAME = 8;

/** The formulas of a workbook: what they read, and which of them are due to be calculated. */
export class WorkbookFormulas {
  readonly library = new FormulaLibrary();
  facts: WorkbookFactsReader;
  table = new FormulaTable();
  graph = new DependencyGraph(this.table);
  results = new UnwrittenResults(this.table);
  /** Learned when the formulas are read first, unless another calculation has done that. */
  known: KnownResults | undefined;
  /** In no order. */
  due: number[] = [];
  readonly #volatile = new Set<number>();
  /** Whether the tables have to be made anew before anything is calculated. */
  #isUnread = true;
  /** The workbook as it was when its values were last right: as it was opened, or as the tables knew it. */
  #readBefore: SpreadsheetModel | undefined;
  /** Whether the workbook is another one than was opened. */
  hasChanged = false;
  /** Everything is due, or has been until it was calculated. */
  isAllDemanded: boolean;
  /** The cells whose formulas have come with an edit and have no value, for a new reading. */
  readonly #typed = new Set<string>();
  /** Which of the formulas that an edit brings are copies. */
  readonly #copies = new Map<Formula, boolean>();

  constructor(model: SpreadsheetModel) {
    this.facts = new WorkbookFactsReader(model, this.library);
    this.#readBefore = model;
    this.isAllDemanded = model.workbook.calcPr?.fullCalcOnLoad ?? false;
  }

  get isUnread(): boolean {
    return this.#isUnread;
  }

  /** Makes every formula due, as `fullCalcOnLoad` asks for. */
  demandAll(): void {
    this.isAllDemanded = true;
    if (!this.#isUnread) this.#takeAll();
  }

  /** Takes the next state of the workbook. What depends on its changes is due then. */
  update(model: SpreadsheetModel): void {
    const before = this.facts.model;
    this.facts = new WorkbookFactsReader(model, this.library);
    this.#copies.clear();
    this.hasChanged = true;
    if (this.#isUnread || this.#isTooOld(before) || !isSameList(sheetIdsOf(before), sheetIdsOf(model))) {
      this.#rememberTyped(before, model);
      // The tables that go know what no cell has yet.
      if (!this.#isUnread && (this.due.length > 0 || !this.results.isEmpty)) this.isAllDemanded = true;
      if (!this.#isUnread) this.#readBefore = before;
      this.#isUnread = true;
      return;
    }
    const changed: Area[] = [];
    model.worksheet.forEach((worksheet, sheet) => {
      const former = before.worksheet[sheet];
      if (!worksheet || !former || worksheet === former) return;
      if (worksheet.sheetData !== former.sheetData) this.#readChanges(sheet, former, changed);
      if (worksheet.mergeCells !== former.mergeCells) this.#takeSpills(sheet);
    });
    for (const formula of this.#changedReaders(before)) {
      this.#link(formula);
      this.takeWithReaders(formula);
    }
    for (const formula of this.#volatile) this.takeWithReaders(formula);
    this.#spread(changed);
  }

  /** Whether most of what the tables know is gone. Making them anew is quicker then, and can be done in pieces. */
  #isTooOld(before: SpreadsheetModel): boolean {
    const { table, facts } = this;
    let gone = table.end - table.count;
    if (table.end <= MOST_GONE) return false;
    for (const [sheet, { sheetData } = {}] of facts.model.worksheet.entries()) {
      const former = before.worksheet[sheet]?.sheetData;
      if (!sheetData || !former || sheetData === former) continue;
      walkChanges(former, sheetData, (row, column) => {
        if (table.at(sheet, row, column) >= 0) gone++;
        return gone > MOST_GONE;
      });
    }
    return gone > MOST_GONE;
  }

  /** Takes the state that calculated results have made. Nothing is due for that. */
  accept(model: SpreadsheetModel): void {
    if (this.#readBefore === this.facts.model) this.#readBefore = model;
    this.facts = new WorkbookFactsReader(model, this.library);
  }

  /** Makes the tables for the workbook as it is. If that changes meanwhile, it begins anew. */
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
      for (const { row: top, col: column, formulas } of worksheet.sheetData.formulaRuns()) {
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
    if (this.isAllDemanded) this.#takeAll();
    else if (before && before !== facts.model) this.#takeChangesSince(before);
    this.#takeLost();
    // A file without results has every formula due already.
    if (this.due.length < this.table.count) this.#spread([], this.due.slice());
    for (const formula of this.#volatile) this.takeWithReaders(formula);
  }

  /** Makes a formula due, and whatever depends on it. */
  takeWithReaders(formula: number): void {
    if (this.take(formula)) this.#spread([], [formula]);
  }

  /** Makes a formula due, unless it is already. Returns whether its readers are due too then. */
  take(formula: number): boolean {
    const { isDirty, formulas } = this.table;
    if (isDirty[formula] || !formulas[formula]) return false;
    isDirty[formula] = 1;
    this.due.push(formula);
    return true;
  }

  /** Visits the cells that a formula names, and those behind the names that it uses. */
  eachRead(formula: number, visit: (sheet: number, range: Range) => void): void {
    const { sheets, rows, columns, formulas } = this.table;
    const cell = { sheet: sheets[formula]!, row: rows[formula]!, column: columns[formula]! };
    this.#eachReadOf(this.facts, formulas[formula]!, cell, visit, 0);
  }

  /** What a formula asks: its text with the values that it reads, of which the caller gives those of each range. */
  questionOf(formula: number, digest: (sheet: number, range: Range) => string): string {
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
    const parts = [withoutAddresses(formulaTextAt(facts.model.worksheet[sheet]!.sheetData, row, column) ?? "")];
    for (const { name } of formula.description.names) {
      parts.push(withoutAddresses(findDefinedName(facts.model, name, sheet)?.v_ ?? ""));
    }
    const visit = (other: number, range: Range) => void parts.push(digest(other, range));
    this.#eachReadOf(facts, formula, { sheet, row, column }, visit, 0);
    return parts.join("|");
  }

  /** Whether a formula, or one behind its names, may need what we don't have. */
  #mayLack({ description }: Formula, sheet: number, depth = 0): boolean {
    if (description.mayLack || depth >= DEEPEST_NAME) return description.mayLack;
    return description.names.some(({ name }) => {
      const named = this.facts.definedName(name.toLowerCase(), sheet);
      return named !== undefined && this.#mayLack(named, sheet, depth + 1);
    });
  }

  /** Takes in what the file has of results that we can't work out, with the values to which they belong. */
  *#learn(model: SpreadsheetModel): Task<KnownResults> {
    const known = new KnownResults();
    const lacking = new Set<Formula>();
    let last: Formula | undefined;
    for (const [number, formula] of this.table.formulas.entries()) {
      // Most formulas are copies of the one before them.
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
      if (text === undefined) digests.set(key, (text = digestOf(range, (visit) => facts.walk(sheet, range, visit))));
      return text;
    };
    for (const [sheet, worksheet] of model.worksheet.entries()) {
      for (const { row: top, col: column, formulas } of worksheet?.sheetData.formulaRuns() ?? []) {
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

  #spread(changed: readonly Area[], formulas?: readonly number[]): void {
    this.graph.spread(changed, (formula) => this.take(formula), formulas);
  }

  #takeAll(): void {
    for (let formula = 0; formula < this.table.end; formula++) this.take(formula);
  }

  #rememberTyped(before: SpreadsheetModel, model: SpreadsheetModel): void {
    model.worksheet.forEach((worksheet, sheet) => {
      const former = before.worksheet[sheet];
      if (!worksheet || !former || worksheet.sheetData === former.sheetData) return;
      walkChanges(former.sheetData, worksheet.sheetData, (row, column) => {
        const { sheetData } = worksheet;
        // After an insertion these may be all cells, of which hardly any has no value.
        if (sheetData.kindAt(row, column) <= CellKind.Blank && sheetData.formulaAt(row, column)) {
          this.#typed.add(`${sheet},${row},${column}`);
        }
      });
    });
  }

  /**
   * A file can have wrong values where names have lost their cells or got them back. A formula that uses names is one
   * of these if it shows a lost reference and they are all there, or the other way round.
   */
  #takeLost(): void {
    const lost = lostNames(this.facts.model, this.library);
    this.table.formulas.forEach((formula, number) => {
      const { names = [] } = formula?.description ?? {};
      if (names.length === 0) return;
      const value = this.table.valueOf(number);
      const isLost = value instanceof FormulaError && value.code === LOST_REFERENCE;
      if (isLost !== names.some(({ name }) => lost.has(name.toLowerCase()))) this.take(number);
    });
  }

  /** After sheets have come, gone or moved: the formulas that read otherwise now, or may find other cells. */
  #takeChangesSince(before: SpreadsheetModel): void {
    const [oldIds, ids] = [sheetIdsOf(before), sheetIdsOf(this.facts.model)];
    const formerSheets = ids.map((id) => before.worksheet[oldIds.indexOf(id)]);
    const changed: Area[] = [];
    formerSheets.forEach((former, sheet) => {
      const worksheet = this.facts.model.worksheet[sheet];
      if (!former || !worksheet) return;
      const runs: Run[] = [];
      walkChanges(former.sheetData, worksheet.sheetData, (row, column) => {
        addToRuns(runs, row, column);
        this.take(this.table.at(sheet, row, column));
      });
      for (const area of joined(runs)) changed.push([sheet, area]);
    });
    this.table.formulas.forEach((formula, number) => {
      // While a sheet was gone, edits may have changed what its formulas read, there and elsewhere.
      const isNew = !formerSheets[this.table.sheets[number]!];
      if (isNew || formula?.description.isDynamic || formula?.description.seesSheets) this.take(number);
    });
    for (const formula of this.#changedReaders(before)) this.take(formula);
    this.#spread(changed);
  }

  #dynamicArraysOf(sheet: number): Set<string> {
    const arrays = arraysIn(this.facts.model, [sheet, -1, -1, -1, -1]);
    return new Set(arrays.flatMap(({ root, isDynamic }) => (isDynamic ? [`${root[0]},${root[1]}`] : [])));
  }

  #readChanges(sheet: number, former: WorksheetNode, changed: Area[]): void {
    const { sheetData } = this.facts.model.worksheet[sheet]!;
    const { table } = this;
    const runs: Run[] = [];
    const reshared = new Set<number | undefined>();
    const leaveCell = (row: number, column: number) => {
      addToRuns(runs, row, column);
      const old = table.at(sheet, row, column);
      if (old < 0) return;
      if (table.arrays.has(old)) changed.push([sheet, table.filledBy(old)]);
      const result = table.valueOf(old);
      const isResult = result !== null && !sheetData.formulaAt(row, column);
      // Whoever puts an array's results in its place finds them in the other cells already.
      if (isResult && this.facts.storedValueAt(sheet, row, column) === result) this.#leaveCells(old);
      this.#remove(old);
    };
    walkChanges(former.sheetData, sheetData, (row, column) => {
      leaveCell(row, column);
      const formula = sheetData.formulaAt(row, column);
      if (formula?.t === "shared" && formula.v_) reshared.add(formula.si);
    });
    // The others have the text of the first one, and are the same cells as before.
    if (reshared.size > 0) {
      sheetData.walkFormulas((row, column, { t, si }) => {
        if (t === "shared" && reshared.has(si) && table.at(sheet, row, column) >= 0) leaveCell(row, column);
      });
    }
    let dynamic: Set<string> | undefined;
    const readCell = (row: number, column: number) => {
      const spiller = table.spillerOf(sheet, row, column);
      if (spiller >= 0) this.takeWithReaders(spiller);
      if (table.arrays.get(spiller)?.isDynamic && this.#isWritten(sheet, former, row, column))
        table.release(sheet, row, column);
      table.settle(sheet, row, column);
      const node = sheetData.formulaAt(row, column);
      if (!node && spiller < 0) this.#vacateResult(sheet, row, column);
      if (!node) return;
      if (node.t === "array") dynamic ??= this.#dynamicArraysOf(sheet);
      const added = this.#add(sheet, row, column, node, dynamic?.has(`${row},${column}`) ?? false);
      if (added === undefined) return;
      this.take(added);
      if (table.arrays.has(added)) changed.push([sheet, table.filledBy(added)]);
      if (table.valueOf(added) === null) this.#takeAsTyped(added);
    };
    for (const area of joined(runs)) changed.push([sheet, area]);
    for (const run of runs) for (let row = run[0]; row <= run[2]; row++) readCell(row, run[1]);
    if (hasSameRows(former.sheetData, sheetData)) return;
    for (let formula = 0; formula < table.end; formula++) {
      if (table.formulas[formula]?.description.seesRows) this.takeWithReaders(formula);
    }
  }

  #add(sheet: number, row: number, column: number, node: FormulaNode, isDynamic: boolean): number | undefined {
    // A text that is no formula shows as it was typed.
    if (node.validation_ === false) return undefined;
    const { sheetData } = this.facts.model.worksheet[sheet]!;
    const text = node.t === "dataTable" ? dataTableText(node) : formulaTextAt(sheetData, row, column);
    if (!text) return undefined;
    const { table } = this;
    const compiled = this.library.get(text, row, column);
    const { external, isVolatile, isDynamic: findsCells } = compiled.description;
    const stored = this.facts.storedValueAt(sheet, row, column);
    // Why there was no answer from outside may no longer hold.
    const errorType = stored instanceof FormulaError ? sheetData.cell(row, column)!.errorType : undefined;
    // An answer that had no room is still there, beside the formula.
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
    // Only by calculating do these tell what they depend on.
    const isBlocked = value instanceof FormulaError && value.code === "#SPILL!";
    if (value === null || findsCells || isBlocked) this.take(formula);
    return formula;
  }

  /**
   * A formula that was typed just now works on whole ranges. Files mark those that do, and copies keep the mark: so one
   * that reads like an ordinary formula of the workbook is a copy of that.
   */
  #takeAsTyped(formula: number): void {
    const { table, facts } = this;
    const [sheet, row, column] = [table.sheets[formula]!, table.rows[formula]!, table.columns[formula]!];
    const isArray = needsArrays(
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

  /** Lets the workbook have the cells that an array fills, with what they show. */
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

  /** Whether an edit has given a cell a value that is no result. Undo does so where an array has filled it since. */
  #isWritten(sheet: number, former: WorksheetNode, row: number, column: number): boolean {
    const { sheetData } = this.facts.model.worksheet[sheet]!;
    const [before, cell] = [former.sheetData.cell(row, column), sheetData.cell(row, column)];
    if (sheetData.kindAt(row, column) <= CellKind.Blank || cell!.spillRoot) return false;
    return before?.spillRoot !== undefined || before?.t !== cell!.t || before?.v?.v_ !== cell!.v?.v_;
  }

  /** Undo can bring back a cell without the array that has filled it, or leave one behind that was filled since. */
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

  /** Enters what a formula reads into the graph. */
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
      if (named && depth < DEEPEST_NAME) this.#eachReadOf(facts, named, cell, visit, depth + 1);
    }
  }

  /** The formulas that may read other cells now, since names, tables or sheets have come, gone or changed. */
  #changedReaders(before: SpreadsheetModel): readonly number[] {
    const { model } = this.facts;
    const sheets = changedSheets(before, model);
    const isInOrder = isSameList(sheetIdsOf(before), sheetIdsOf(model));
    const isChanged = (sheet = "") => sheets.has(sheet.toLowerCase());
    const readsOthers = ({ sheet, lastSheet }: CellsNode) =>
      isChanged(sheet) || isChanged(lastSheet) || (lastSheet !== undefined && !isInOrder);
    const hasSameSheets = sheets.size === 0 && isInOrder;
    const changed = changedNames(before, model, this.library, hasSameSheets ? undefined : readsOthers);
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

  /** The arrays of a sheet may fit now, or no longer. */
  #takeSpills(sheet: number): void {
    for (const [formula, { isDynamic }] of this.table.arrays) {
      if (isDynamic && this.table.sheets[formula] === sheet) this.takeWithReaders(formula);
    }
  }
}

const DATA_TABLE = "_DATA.TABLE";

/** Whether a formula stands for a data table, whose other cells have values of their own. */
export function isDataTable({ node }: Formula): boolean {
  return node.type === "call" && node.name === DATA_TABLE;
}

/**
 * A data table as a call of a function that nobody has, with what its values come from: the cells that it replaces, and
 * the row and the column beside it. So it keeps its values, and is marked when they should be others.
 */
function dataTableText({ ref = "", r1, r2 }: FormulaNode): string {
  const [top, left, bottom, right] = fromA1Text(ref) ?? [0, 0, 0, 0];
  const row = toA1Text([Math.max(top - 1, 0), Math.max(left - 1, 0), Math.max(top - 1, 0), right]);
  const column = toA1Text([top, Math.max(left - 1, 0), bottom, Math.max(left - 1, 0)]);
  return `${DATA_TABLE}(${[row, column, r1, r2].filter(Boolean).join()})`;
}

/** Some cells one below another. */
type Run = [top: number, column: number, bottom: number, column: number];

/** An insertion changes all cells of a sheet, which are few runs. */
function addToRuns(runs: Run[], row: number, column: number): void {
  const last = runs.at(-1);
  if (last && last[1] === column && last[2] === row - 1) last[2] = row;
  else runs.push([row, column, row, column]);
}

/**
 * Runs of the same rows in columns that lie side by side as one area. Sorted rows change as a whole, and are searched
 * for once then.
 */
function joined(runs: readonly Run[]): Run[] {
  const areas: Run[] = [];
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

/**
 * The names, in lower case, by which other sheets are found now than before, or none, or the same in another spelling.
 */
function changedSheets(before: SpreadsheetModel, after: SpreadsheetModel): Set<string> {
  if (before.workbook.sheets.sheet === after.workbook.sheets.sheet) return new Set();
  const [old, current] = [before, after].map(
    ({ workbook }) =>
      new Map(workbook.sheets.sheet.map(({ name = "", sheetId }) => [name.toLowerCase(), `${sheetId} ${name}`])),
  ) as [Map<string, string>, Map<string, string>];
  return new Set([...old.keys(), ...current.keys()].filter((name) => old.get(name) !== current.get(name)));
}
