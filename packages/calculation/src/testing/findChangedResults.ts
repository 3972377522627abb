import { extractFormulaPaths } from "@zorvy/formulas";
import { cellsAfterStep, type EditInstruction, formulaTextAt, SheetOp } from "@zorvy/instructions";
import { type CellPath, cellText, containsCell, limitRangeToGrid, type RangePath, rangeOf } from "@zorvy/ranges";
import { cellsOfReference, storedTextAt } from "@zorvy/sheet-operations";
import { SheetDice, valuePreservingOperations } from "@zorvy/sheet-operations/testing";
import { CellKind, type SpreadsheetModel } from "@zorvy/workbook";
import { EditedWorkbook } from "./EditedWorkbook.ts";
import { removeResults } from "./removeResults.ts";

/**
 * Functions whose results depend on more than values, such as positions, sizes, the order of cells, empty cells, hidden
 * rows, the current time, total rows, several sheets or whole columns.
 */
const SEES_MORE =
  /\b(SUBTOTAL|AGGREGATE|CELL|ROWS?|COLUMNS?|SHEETS?|ADDRESS|INDIRECT|OFFSET|X?MATCH|INDEX|[VHX]?LOOKUP|SUMX\w+|COUNTBLANK|FORMULATEXT|NOW|TODAY|RAND[A-Z]*)\(|#Totals|:[^:!]*!|=[^(]+\]$/i;

type Results = ReadonlyMap<string, string>;

/**
 * Runs commands that write no values at random positions of a workbook, and undoes every second one. Returns the
 * formulas whose results differ afterwards, without those that only depend on others in the list.
 */
export function findChangedResults(
  original: SpreadsheetModel,
  { seed, count }: { seed: number; count: number },
): { faults: string[]; edited: SpreadsheetModel } {
  const faults: string[] = [];
  const book = new EditedWorkbook(removeResults(original));
  for (let step = 0; step < count; step++) {
    const { model } = book;
    const before = resultsOf(model);
    const dice = new ReadCellsDice(seed + step, [...before.keys()].map(toCell));
    const name = dice.pick(Object.keys(valuePreservingOperations));
    const applied = book.edit((context) => valuePreservingOperations[name]!(context, dice));
    if (!applied) continue;
    const tell = (when: string, steps: readonly EditInstruction[]) =>
      faults.push(
        ...compare(model, before, book.model, steps).map((fault) => `${when} ${name} (${seed + step}), ${fault}`),
      );
    tell("After", applied.cmd.bundle);
    if (dice.oneIn(2)) continue;
    book.apply(applied.rollback);
    tell("After undoing", []);
  }
  return { faults, edited: book.model };
}

/** Prefers cells that formulas read, because commands are most likely to cause errors there. */
class ReadCellsDice extends SheetDice {
  constructor(
    seed: number,
    private readonly formulas: readonly CellPath[],
  ) {
    super(seed);
  }

  override cell(model: SpreadsheetModel, sheet?: number): CellPath {
    const found = this.formulas.length ? readBy(model, this.pick(this.formulas)) : [];
    const references = found.filter((path) => sheet === undefined || path[0] === sheet);
    if (!references.length || this.oneIn(4)) return super.cell(model, sheet);
    const [on, ...range] = this.pick(references);
    const [top, left, bottom, right] = limitRangeToGrid(range);
    const near = (first: number, last: number) => first + this.below(Math.min(last - first + 1, 12));
    return [on, near(top, bottom), near(left, right)];
  }
}

function readBy(model: SpreadsheetModel, [sheet, row, col]: CellPath): RangePath[] {
  const text = formulaTextAt(model.worksheet[sheet]!.sheetData, row, col) ?? "";
  return extractFormulaPaths(text).flatMap((reference) => {
    const path = cellsOfReference(model, sheet, reference);
    return path ? [path] : [];
  });
}

const toCell = (key: string) => key.split(",").map(Number) as unknown as CellPath;

/** Returns the result of each formula by cell. */
function resultsOf(model: SpreadsheetModel): Results {
  const results = new Map<string, string>();
  for (const [sheet, own] of model.worksheet.entries())
    own?.sheetData.walkFormulas(
      (row, col) => void results.set(`${[sheet, row, col]}`, resultAt(model, [sheet, row, col])),
    );
  return results;
}

/**
 * Results are compared with reduced precision, because the last digits depend on the order of additions, and cycles
 * vary even more.
 */
function resultAt(model: SpreadsheetModel, [sheet, row, col]: CellPath): string {
  const { sheetData } = model.worksheet[sheet]!;
  const digits = model.workbook.calcPr?.iterate ? 4 : 12;
  const isNumber = sheetData.kindAt(row, col) === CellKind.Number;
  return isNumber ? sheetData.numberAt(row, col).toPrecision(digits) : storedTextAt(model, [sheet, row, col]);
}

/** Returns the formulas whose results differ after some steps, without those that only depend on others in the list. */
function compare(
  before: SpreadsheetModel,
  results: Results,
  after: SpreadsheetModel,
  steps: readonly EditInstruction[],
): string[] {
  const changed = new Map<string, { readonly from: CellPath; readonly to: CellPath; readonly now: string }>();
  for (const [key, result] of results) {
    const from = toCell(key);
    for (const to of placesAfter(from, steps)) {
      const now = resultAt(after, to);
      if (now !== result) changed.set(`${to}`, { from, to, now });
    }
  }
  const places = [...changed.values()].map(({ to }) => to);
  const readsOther = (own: CellPath) =>
    readBy(after, own).some((path) =>
      places.some((place) => path[0] === place[0] && place !== own && containsCell(rangeOf(path), place[1], place[2])),
    );
  return [...changed.values()].flatMap(({ from, to, now }) => {
    if (SEES_MORE.test(textAt(before, from)) || readsOther(to)) return [];
    const [old, next] = [[before, from] as const, [after, to] as const].map(([model, place]) => textAt(model, place));
    return `${old} gave ${results.get(`${from}`)}, and ${next} gives ${now}`;
  });
}

/** Returns where a cell, and its copies on copied sheets, are after some steps. */
function placesAfter(cell: CellPath, steps: readonly EditInstruction[]): CellPath[] {
  const places: CellPath[] = [];
  let path: RangePath | null = [...cell, cell[1], cell[2]];
  for (const step of steps) {
    if (step.t === SheetOp.AddWorksheet && step.copyIndex === path[0]) places.push([step.path[0], path[1], path[2]]);
    path = cellsAfterStep(path, step);
    if (!path) return places;
  }
  return [[path[0], path[1], path[2]], ...places];
}

function textAt({ workbook, worksheet }: SpreadsheetModel, [sheet, row, col]: CellPath): string {
  return `${workbook.sheets.sheet[sheet]!.name}!${cellText(row, col)} =${formulaTextAt(worksheet[sheet]!.sheetData, row, col)}`;
}
