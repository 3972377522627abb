import { type EditInstruction, formulaTextAt, isSheetChange, SheetOp } from "@zorvy/instructions";
import {
  type CellPath,
  type CellShift,
  limitRangeToGrid,
  type RangePath,
  rangeOf,
  reverseShift,
  transformRangeForCellShift,
} from "@zorvy/ranges";
import { groupBy, runToEnd, type Task } from "@zorvy/utils";
import { CellKind, type SpreadsheetModel } from "@zorvy/workbook";
import { InstructionContext } from "../context/InstructionContext.ts";
import type { RowMeasure } from "../context/SheetContext.ts";
import { updateLineProperties } from "../lines/updateLineProperties.ts";
import { type CellEntry, type CellValue, setCellValues } from "../values/setCellValues.ts";
import { findCellsToFit } from "./findCellsToFit.ts";

/** Rows per sheet that are measured within the change itself; `fitRowHeightsDeferred` measures the others later. */
const MAX_MEASURED_ROWS = 400;
/** Number of rows that are searched between two pauses. */
const SLICE = 500;
/** Number of formulas that are calculated in advance, because their results are written into the cells later. */
const MAX_PREDICTED_FORMULAS = 20;
/** In points: about one pixel. Smaller differences don't change the height of a row. */
const TOLERANCE = 0.76;

/** The edit that may have changed the needed heights. */
interface Cause {
  readonly before: SpreadsheetModel;
  readonly steps: readonly EditInstruction[];
}

/**
 * Adjusts the height of rows whose contents need more or less space after an edit. Runs after every edit, so operations
 * don't have to. Custom heights stay, and so do all heights if text can't be measured. By default, `cause` is the edit
 * so far.
 */
export function fitRowHeights(context: InstructionContext, cause: Cause = causeIn(context)): void {
  runToEnd(fitRowHeightsDeferred(context, cause, MAX_MEASURED_ROWS));
}

/**
 * Like `fitRowHeights`, for any number of rows. Writes the heights at the end, and requires that the workbook hasn't
 * changed since then.
 */
export function* fitRowHeightsDeferred(
  context: InstructionContext,
  cause: Cause,
  most = Number.POSITIVE_INFINITY,
): Task<void> {
  const { host } = context;
  const { before, steps } = cause;
  // Inserted and deleted sheets keep their row heights.
  if (!host.measureRows || steps.some(isSheetChange)) return;
  const forecast = new Forecast(context);
  const shifts = steps.filter((step) => step.t === SheetOp.InsertCells || step.t === SheetOp.DeleteCells).reverse();
  const heightsBySheet = new Map<number, Map<number, number>>();
  for (const [sheet, areas] of groupBy(findCellsToFit(steps), ([sheet]) => sheet)) {
    const [measure, measureBefore] = [host.measureRows(context.model, sheet), host.measureRows(before, sheet)];
    const heights = new Map<number, number>();
    heightsBySheet.set(sheet, heights);
    for (const row of yield* rowsToMeasure(context, sheet, areas, measure, most)) {
      yield;
      const { ht } = context.worksheet(sheet).sheetData.rowProperties(row) ?? {};
      const height = ht ?? measure.usualHeight;
      let needed = neededHeight(measure, row);
      if (needed < height) {
        const results = forecast.resultsIn(sheet, row);
        // The space that the missing results need isn't known yet.
        if (!results) continue;
        if (results.length) needed = neededHeight(measureWith(context, sheet, results), row);
      }
      if (Math.abs(needed - height) < TOLERANCE) continue;
      const rowBefore = placeBefore(sheet, row, shifts);
      const isAsBefore =
        rowBefore !== undefined && before.worksheet[sheet]!.sheetData.rowProperties(rowBefore)?.ht === ht;
      const neededBefore = isAsBefore ? neededHeight(measureBefore, rowBefore) : 0;
      // In many files, rows have other heights than their contents need, so a height only changes if the needed height
      // has changed.
      if (Math.sign(needed - neededBefore) === Math.sign(needed - height)) heights.set(row, needed);
    }
  }
  for (const [sheet, heights] of heightsBySheet) {
    if (!heights.size) continue;
    const rows = [...heights.keys()].sort((a, b) => a - b);
    updateLineProperties(context, SheetOp.UpdateRows, sheet, [rows[0]!, rows.at(-1)!], (row) =>
      heights.has(row) ? [["ht", heights.get(row)!]] : undefined,
    );
  }
}

/** Ignores results of formulas, which the user hasn't edited. */
function causeIn({ before, steps }: InstructionContext): Cause {
  return { before, steps: steps.filter(({ sideEffect }) => !sideEffect) };
}

/** Returns the rows that may need more than the usual height, and those that have another height now. */
function* rowsToMeasure(
  context: InstructionContext,
  sheet: number,
  areas: readonly RangePath[],
  { mayGrow, usualHeight }: RowMeasure,
  most: number,
): Task<Set<number>> {
  const { sheetData } = context.worksheet(sheet);
  const rows = new Set<number>();
  const add = (row: number) => {
    const { ht, customHeight } = sheetData.rowProperties(row) ?? {};
    // Files can also hide a row with the height 0.
    if (rows.size < most && !customHeight && ht !== 0) rows.add(row);
  };
  const visit = (row: number, col: number) => {
    if (!rows.has(row) && mayGrow(row, col)) add(row);
    return rows.size >= most;
  };
  for (const area of areas) {
    const [top, left, bottom, right] = limitRangeToGrid(rangeOf(area));
    sheetData.walkRows(top, bottom, (row, { ht }) => {
      if (ht !== undefined && Math.abs(ht - usualHeight) >= TOLERANCE) add(row);
    });
    const end = Math.min(bottom, sheetData.usedArea?.[2] ?? -1);
    for (let first = top; first <= end && rows.size < most; first += SLICE) {
      sheetData.walk([first, left, Math.min(first + SLICE - 1, end), right], visit, { byColumns: true });
      yield;
    }
  }
  return rows;
}

function neededHeight(measure: RowMeasure, row: number): number {
  return Math.max(measure.neededHeight(row), measure.usualHeight);
}

/** Calculates new formulas before the workbook is calculated. */
class Forecast {
  #formulaCount = 0;

  constructor(private readonly context: InstructionContext) {}

  /**
   * Returns the results of a row's formulas that haven't been calculated yet, or `undefined` if one of them can't be
   * calculated.
   */
  resultsIn(sheet: number, row: number): CellEntry[] | undefined {
    const { sheetData } = this.context.worksheet(sheet);
    const results: CellEntry[] = [];
    let isKnown = true;
    sheetData.walk([row, -1, row, -1], (_, col) => {
      if (sheetData.kindAt(row, col) !== CellKind.Blank || !sheetData.formulaAt(row, col)) return;
      const path: CellPath = [sheet, row, col];
      const value = this.#resultAt(path);
      if (value === undefined) isKnown = false;
      else results.push({ path, value });
      return !isKnown;
    });
    return isKnown ? results : undefined;
  }

  #resultAt(path: CellPath): CellValue | undefined {
    const { model, host } = this.context;
    const formula = formulaTextAt(this.context.worksheet(path[0]).sheetData, path[1], path[2]);
    if (!formula || this.#formulaCount++ >= MAX_PREDICTED_FORMULAS) return undefined;
    const found = host.evaluate?.(model, `+${formula}`, path);
    // An array also fills other rows.
    if (!found || !("values" in found) || found.values.length !== 1) return undefined;
    // An error takes a single line, like a number.
    return found.values[0] ?? 0;
  }
}

/** Measures a sheet with the results of new formulas, without changing it. */
function measureWith({ model, host }: InstructionContext, sheet: number, results: readonly CellEntry[]): RowMeasure {
  const trial = new InstructionContext(model, host);
  setCellValues(trial, results);
  return host.measureRows!(trial.model, sheet);
}

/**
 * Returns the previous index of a row before some shifts, which are given in reverse order. Returns `undefined` for an
 * inserted row.
 */
function placeBefore(sheet: number, row: number, shifts: readonly CellShift[]): number | undefined {
  let path: RangePath | null = [sheet, row, -1, row, -1];
  for (const shift of shifts) path &&= transformRangeForCellShift(path, reverseShift(shift));
  return path?.[1];
}
