import { cellsOf, changesMerges, type EditInstruction, movesCells, SheetOp, STRINGS } from "@zorvy/instructions";
import { fromA1Text, WHOLE_SHEET } from "@zorvy/ranges";
import {
  CellKind,
  CellStore,
  type Cells,
  type SpreadsheetModel,
  type WorksheetNode,
  walkChanges,
} from "@zorvy/workbook";
import { isCutting } from "../rebasing/cutCells.ts";
import type { KeptInstruction } from "./namedItems.ts";

/** How many more cells show a content than before, or fewer if that is below zero. */
export type ContentChange = ReadonlyMap<string | number, number>;

/** Whether a step takes cells to others, or shows or hides some with a merged range. */
export function coversCells(step: EditInstruction): boolean {
  const isCut = step.t === SheetOp.UpdateCells && (isCutting(step) || !!(step.cutOptions ?? step.cutBack));
  return isCut || (changesMerges(step) && !movesCells(step));
}

/** What one workbook shows of all that was typed into cells, compared with another one. Where that stands makes no difference. */
export function contentBetween(before: SpreadsheetModel, after: SpreadsheetModel): ContentChange {
  const change = new Map<string | number, number>();
  const count = (content: string | number | undefined, by: number) => {
    if (content !== undefined) change.set(content, (change.get(content) ?? 0) + by);
  };
  // Where sheets have come or gone, other users are compared, and all of them have the same content together.
  for (let at = 0; at < Math.max(before.worksheet.length, after.worksheet.length); at++) {
    const [sheet, next] = [before.worksheet[at], after.worksheet[at]];
    if (sheet === next) continue;
    const [old, own] = [shownIn(sheet, next), shownIn(next, sheet)];
    walkChanges(old, own, (row, col) => {
      count(
        cellContentAt(old, row, col, (index) => before.sst.si.at(index)),
        -1,
      );
      count(
        cellContentAt(own, row, col, (index) => after.sst.si.at(index)),
        1,
      );
    });
  }
  return change;
}

/** Whether two workbooks have the same in their cells, whichever these are. */
export function showsSame(one: SpreadsheetModel, other: SpreadsheetModel): boolean {
  return [...contentBetween(one, other).values()].every((count) => !count);
}

/** Whether nothing goes but what has come with another change. */
export function takesOnly(change: ContentChange, come?: ContentChange): boolean {
  return [...change].every(([content, count]) => count + Math.max(come?.get(content) ?? 0, 0) >= 0);
}

/** Whether nothing goes from one workbook to the next but what these steps have written. */
export function replacesOnly(
  before: SpreadsheetModel,
  after: SpreadsheetModel,
  steps: readonly KeptInstruction[],
): boolean {
  return takesOnlyFrom(contentBetween(before, after), steps);
}

/** The same for a change that is known already. */
export function takesOnlyFrom(change: ContentChange, steps: readonly KeptInstruction[]): boolean {
  return takesOnly(change) || takesOnly(change, contentOf(steps));
}

function contentOf(steps: readonly KeptInstruction[]): ContentChange {
  const contents = new Map<string | number, number>();
  for (const step of steps) {
    if (step.t !== SheetOp.UpdateCells) continue;
    const cells = cellsOf(step.rows);
    const strings = new Map(step.named?.flatMap(({ list, key, item }) => (list === STRINGS ? [[key, item]] : [])));
    cells.walk(WHOLE_SHEET, (row, col) => {
      const content = cellContentAt(cells, row, col, (index) => strings.get(index));
      if (content !== undefined) contents.set(content, (contents.get(content) ?? 0) + 1);
    });
  }
  return contents;
}

/** The cells of a sheet without those below merged ranges that it doesn't have in the other state. */
function shownIn(sheet: WorksheetNode | undefined, other: WorksheetNode | undefined): Cells {
  if (!sheet) return new CellStore();
  const { sheetData, mergeCells } = sheet;
  if (mergeCells === other?.mergeCells) return sheetData;
  const known = new Set(other?.mergeCells.mergeCell.map(({ ref }) => ref));
  const merges = mergeCells.mergeCell.flatMap(({ ref }) => (known.has(ref) ? [] : [fromA1Text(ref!)!]));
  if (!merges.length) return sheetData;
  const shown = CellStore.fork(sheetData);
  for (const [top, left, bottom, right] of merges) {
    shown.clear([top, left + 1, top, right]);
    shown.clear([top + 1, left, bottom, right]);
  }
  return shown;
}

/** What was typed into a cell. Formulas follow the cells that they name, so all are alike. */
export function cellContentAt(
  cells: Cells,
  row: number,
  col: number,
  stringAt: (index: number) => unknown,
): string | number | undefined {
  if (cells.formulaAt(row, col)) return "=";
  const kind = cells.kindAt(row, col);
  if (kind <= CellKind.Blank) return undefined;
  const number = cells.numberAt(row, col);
  if (kind !== CellKind.SharedString) return cells.textAt(row, col) ?? number;
  const text = stringAt(number!);
  return typeof text === "string" ? text : JSON.stringify(text);
}
