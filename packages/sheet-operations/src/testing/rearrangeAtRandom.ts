import { extractFormulaPaths } from "@zorvy/formulas";
import { formulaTextAt, SheetOp } from "@zorvy/instructions";
import { limitRangeToGrid, type RangePath, rangeOf, WHOLE_SHEET } from "@zorvy/ranges";
import { err, ok, type Result } from "@zorvy/utils";
import { CellKind, CellStore, type SpreadsheetModel } from "@zorvy/workbook";
import { buildClipboardRange } from "../clipboard/buildClipboardRange.ts";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { writeCells } from "../context/writeCells.ts";
import { sheetIndexByName } from "../references/sheetIndexByName.ts";
import { findSortArea } from "../sorting/findSortArea.ts";
import { sortRows } from "../sorting/sortRows.ts";
import { randomClipboardOperations } from "./randomClipboardOperations.ts";
import type { RandomOperation } from "./randomOperations.ts";
import { runOperation } from "./runOperation.ts";
import { SheetDice } from "./SheetDice.ts";

/** Tests of larger workbooks would take minutes. */
const MAX_CELLS = 20_000;

/** Operations that users apply to the rows of lists. */
const operations: Readonly<Record<string, RandomOperation>> = {
  sort(context, dice) {
    const [sheet, row, col] = dice.cell(context.model);
    const found = findSortArea(context.model, [sheet, row, col, row, col], [sheet, row, col]);
    return found && sortRows(context, { ...found, column: col, order: { descending: dice.oneIn(2) } });
  },
  /** Moves a row out of a list that a formula reads, or into it. */
  cut(context, dice) {
    const [sheet, top, left, bottom, right] = anyList(context.model, dice) ?? dice.block(context.model);
    const rowAt = (row: number): RangePath => [sheet, row, left, row, right];
    const own = rowAt(dice.pick([top, bottom, Math.min(top + 1, bottom)]));
    const other = rowAt(Math.max(dice.pick([top, bottom]) + dice.below(7) - 3, 0));
    const [from, to] = dice.oneIn(2) ? [own, other] : [other, own];
    return buildClipboardRange(context, from, to, { cut: true });
  },
  moveLines: randomClipboardOperations.moveLines!,
};

function anyList(model: SpreadsheetModel, dice: SheetDice): RangePath | undefined {
  const sheet = dice.sheet(model);
  const lists = [...totalsOf(model).values()].flatMap(([own, text]) => rangesOf(model, own, text));
  const own = lists.filter((path) => path[0] === sheet && path[1] !== path[3]);
  return own.length ? [sheet, ...limitRangeToGrid(rangeOf(dice.pick(own)))] : undefined;
}

/**
 * Sorts, cuts and moves random cells of a workbook, each time starting with the original workbook. Throws an error if a
 * number is lost, or if a formula no longer reads it.
 */
export function rearrangeAtRandom(model: SpreadsheetModel, { seed, count }: { seed: number; count: number }): void {
  for (let step = 0; step < count; step++) {
    const dice = new SheetDice(seed + step);
    const name = dice.pick(Object.keys(operations));
    const lost = findLostNumbers(model, (context) => operations[name]!(context, dice));
    if (lost) throw new Error(`After a ${name}, ${lost} (seed ${seed + step})`);
  }
}

/**
 * Runs an operation that sorts, cuts or moves cells, and returns a description of the first number that ends up in
 * another row or in the wrong total. To recognise the numbers afterwards, each one is replaced by a unique number
 * first.
 */
function findLostNumbers(
  model: SpreadsheetModel,
  operate: (context: InstructionContext) => unknown,
): string | undefined {
  const before = runOperation(model, numberCells)?.model;
  const done = before && runOperation(before, operate);
  if (!done) return undefined;
  const after = done.model;
  for (const step of done.cmd.bundle) {
    const { path, movedRows = [] } = step as { path: RangePath; movedRows?: readonly (readonly [number, number])[] };
    const isTorn = ([from, to]: readonly [number, number]) =>
      rowOf(before, path, from) !== rowOf(after, path, to) && `row ${from + 1} has other numbers in row ${to + 1}`;
    // After sorting, totals aren't compared because sorted formulas may read other cells of the list.
    if (movedRows.length) return movedRows.map(isTorn).find((torn) => torn !== false);
  }
  const areShifted = done.cmd.bundle.some(({ t }) => t === SheetOp.InsertCells || t === SheetOp.DeleteCells);
  return wrongTotal(before, after, areShifted);
}

/**
 * Replaces each number by a unique one. Formulas that read ranges also get a unique number at the end of their text.
 */
function numberCells(context: InstructionContext): Result<undefined, "too-many"> {
  let count = 0;
  for (const [sheet, worksheet] of context.model.worksheet.entries()) {
    const rows = new CellStore();
    worksheet?.sheetData.walk(WHOLE_SHEET, (row, col) => {
      const { sheetData } = worksheet;
      const formula = sheetData.formulaAt(row, col);
      const text = formulaTextAt(sheetData, row, col);
      const isList = text?.includes(":") && formula!.validation_ !== false && /^(shared)?$/.test(formula!.t ?? "");
      if (formula ? !isList : sheetData.kindAt(row, col) !== CellKind.Number) return false;
      // The numbers aren't in ascending order, so that sorting moves them.
      const number = (++count * 48_271) % 2_147_483_647;
      const content = isList ? { f: { v_: `${text}+${number}` } } : { v: { v_: `${number}` } };
      rows.setCell(row, col, { s: sheetData.styleAt(row, col), ...content });
      return count > MAX_CELLS;
    });
    if (count > MAX_CELLS) return err("too-many");
    writeCells(context, sheet, rows, true);
  }
  return ok();
}

/**
 * Lists the numbers that a row has within the columns of a range, and the ranges on other sheets that its formulas
 * read.
 */
function rowOf(model: SpreadsheetModel, [sheet, ...range]: RangePath, row: number): string {
  const [, left, , right] = limitRangeToGrid(range);
  const { sheetData } = model.worksheet[sheet]!;
  const found: string[] = [];
  sheetData.walk([row, left, row, right], (_, col) => {
    const elsewhere = rangesOf(model, sheet, formulaTextAt(sheetData, row, col)).filter((path) => path[0] !== sheet);
    found.push(...elsewhere.map(String), ...[...numbersIn(model, [sheet, row, col, row, col]).keys()].map(String));
  });
  return found.join(" ");
}

function wrongTotal(before: SpreadsheetModel, after: SpreadsheetModel, areShifted: boolean): string | undefined {
  const [places, next] = [before, after].map(
    ({ worksheet }) =>
      new Map(worksheet.flatMap((own, sheet) => (own ? [...numbersIn({ worksheet }, [sheet, ...WHOLE_SHEET])] : []))),
  ) as [Map<number, string>, Map<number, string>];
  const totals = totalsOf(after);
  for (const [id, [sheet, old]] of totalsOf(before)) {
    const [ownSheet, now] = totals.get(id) ?? [];
    if (now === undefined || now === old) continue;
    const [lists, changed] = [rangesOf(before, sheet, old), rangesOf(after, ownSheet!, now)];
    // Formulas that lost a reference aren't compared.
    if (lists.length !== changed.length) continue;
    for (const [at, list] of lists.entries()) {
      const [read, reads] = [numbersIn(before, list), numbersIn(after, changed[at]!)];
      // After rows or columns were moved, the list may be at another place. The numbers right beside it then show
      // whether it is complete.
      const standing = areShifted
        ? [...numbersIn(after, withLinesAround(changed[at]!)).keys()].filter((number) => read.has(number))
        : [...numbersIn(after, list).keys()];
      const lost = standing.find((number) => !reads.has(number));
      const foreign = [...reads.keys()].find((number) => !read.has(number) && places.get(number) === next.get(number));
      if (lost ?? foreign)
        return `${old} became ${now}, and ${lost ? "lost" : "counts"} what is in ${next.get((lost ?? foreign)!)}`;
    }
  }
  return undefined;
}

function withLinesAround([sheet, ...range]: RangePath): RangePath {
  const [top, left, bottom, right] = limitRangeToGrid(range);
  return [sheet, Math.max(top - 1, 0), Math.max(left - 1, 0), bottom + 1, right + 1];
}

/** The formulas that read ranges, by their unique numbers. */
function totalsOf({ worksheet }: SpreadsheetModel): Map<string, [sheet: number, text: string]> {
  const totals = new Map<string, [number, string]>();
  for (const [sheet, own] of worksheet.entries()) {
    own?.sheetData.walkFormulas((row, col) => {
      const text = formulaTextAt(own.sheetData, row, col) ?? "";
      const id = /:.*\+(\d+)$/.exec(text)?.[1];
      if (id) totals.set(id, [sheet, text]);
    });
  }
  return totals;
}

/** The numbers in a range that aren't results of formulas, with their positions. */
function numbersIn(
  { worksheet }: Pick<SpreadsheetModel, "worksheet">,
  [sheet, ...range]: RangePath,
): Map<number, string> {
  const { sheetData } = worksheet[sheet]!;
  const numbers = new Map<number, string>();
  sheetData.walk(range, (row, col) => {
    if (sheetData.kindAt(row, col) === CellKind.Number && !sheetData.formulaAt(row, col))
      numbers.set(sheetData.numberAt(row, col), `${[sheet, row, col]}`);
  });
  return numbers;
}

function rangesOf(model: SpreadsheetModel, ownSheet: number, formula = ""): RangePath[] {
  return extractFormulaPaths(formula).flatMap((reference): RangePath[] => {
    if (reference.kind !== "range" || reference.workbook || reference.reference2) return [];
    const sheet = reference.reference === undefined ? ownSheet : sheetIndexByName(model, reference.reference);
    return sheet !== undefined && model.worksheet[sheet] ? [[sheet, ...reference.path]] : [];
  });
}
