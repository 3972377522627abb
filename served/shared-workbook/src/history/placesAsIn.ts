import { type EditInstruction, formulaTextAt, looseCellsOf, SheetNames, SheetOp } from "@zorvy/instructions";
import { CellStore, type SpreadsheetModel, type WorksheetNode, walkChanges } from "@zorvy/workbook";
import { changesBetween } from "../rebasing/changesBetween.ts";
import { isAlikeButForRanges } from "../rebasing/fitFormulas.ts";
import { renamingsBetween } from "../rebasing/freeSheetNames.ts";
import { cellContentAt } from "./shownContent.ts";
import { mergesBetween } from "./stepsBetween.ts";

/** What each user has of his own, or what the cells tell. */
const NOT_PLACED: readonly string[] = ["sheetData", "mergeCells", "cols", "dimension", "sheetViews"];

/**
 * Lets all that reads cells or lies on them do so as in a former state of the workbook, in which the same edits stood. What has followed
 * the cells there and back may have lost the way.
 */
export function* placesAsIn(former: SpreadsheetModel, model: SpreadsheetModel): Generator<EditInstruction> {
  if (!hasSameCells(former, model)) return;
  // A sheet may have come back while other users had given its name to another one.
  const [old, own] = [former, model].map((state) => SheetNames.of(state).names);
  yield* renamingsBetween(own!, old!);
  for (const [sheet, now] of model.worksheet.entries()) {
    const then = former.worksheet[sheet];
    if (!then || !now || then === now) continue;
    for (const merges of mergesBetween(now, then, sheet)) yield { ...merges, sideEffect: true };
    yield* formulasAsIn(then, now, sheet);
    for (const name of Object.keys({ ...now, ...then }) as (keyof WorksheetNode)[])
      if (!NOT_PLACED.includes(name)) yield* elementsAsIn(then[name], now[name], ["worksheet", sheet, name]);
  }
  yield* elementsAsIn(former.workbook.definedNames, model.workbook.definedNames, ["workbook", "definedNames"]);
}

/** Whether each cell holds what it held then. Otherwise what follows the cells is right where it is. */
export function hasSameCells(former: SpreadsheetModel, model: SpreadsheetModel): boolean {
  const isSame = (then: WorksheetNode | undefined, now: WorksheetNode | undefined) => {
    if (!then || !now || then.sheetData === now.sheetData) return then?.sheetData === now?.sheetData;
    let isEqual = true;
    walkChanges(then.sheetData, now.sheetData, (row, col) => {
      const [old, own] = [[former, then] as const, [model, now] as const].map(([{ sst }, { sheetData }]) =>
        cellContentAt(sheetData, row, col, (index) => sst.si.at(index)),
      );
      isEqual = old === own;
      return !isEqual;
    });
    return isEqual;
  };
  const sheets = Math.max(former.worksheet.length, model.worksheet.length);
  return Array.from({ length: sheets }).every((_, at) => isSame(former.worksheet[at], model.worksheet[at]));
}

/** Nothing goes or comes but the places. */
function* elementsAsIn(then: unknown, now: unknown, path: readonly (string | number)[]): Generator<EditInstruction> {
  const steps = changesBetween(now, then, path);
  if (steps.every((step) => step.t === SheetOp.UpdateElement && step.v !== undefined)) yield* steps;
}

function* formulasAsIn(
  { sheetData: then }: WorksheetNode,
  { sheetData: now }: WorksheetNode,
  sheet: number,
): Generator<EditInstruction> {
  const rows = new CellStore();
  const loose = looseCellsOf(then);
  now.walkFormulas((row, col) => {
    const [text, old] = [now, then].map((cells) => formulaTextAt(cells, row, col));
    if (text === undefined || old === undefined || text === old || !isAlikeButForRanges(text, old)) return;
    rows.copyCell(row, col, now);
    rows.setFormula(row, col, loose.formulaAt(row, col));
  });
  const area = rows.usedArea;
  if (area) yield { t: SheetOp.UpdateCells, path: [sheet, ...area], rows, sparse: true, sideEffect: true };
}
