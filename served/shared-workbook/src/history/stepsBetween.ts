/*
 * Works out the steps that lead from one state of a workbook to another. Sheets are paired by
 * their position, and within a pair the cells, the merged ranges and the remaining parts are
 * compared separately, as each gives steps of another form. Steps for persons and defined names go
 * ahead of those for sheets, and each step passes through keep with both states at the end.
 */
import { type EditInstruction, formulaTextAt, looseCellsOf, SheetOp, type UpdateCells } from "@zorvy/instructions";
import { WHOLE_SHEET } from "@zorvy/ranges";
import { CellStore, type SpreadsheetModel, type WorksheetNode, walkChanges } from "@zorvy/workbook";
import { changesBetween } from "../rebasing/changesBetween.ts";
import { type KeptInstruction, keep } from "./namedItems.ts";

/** What each user has of his own, what the cells tell, and what is said in another way. */
const NO_CONTENT: readonly string[] = ["sheetData", "mergeCells", "sheetViews", "dimension"];

/** What makes one workbook of another that has the same sheets. Formulas that only read from elsewhere follow from an edit. */
export function stepsBetween(before: SpreadsheetModel, after: SpreadsheetModel): readonly KeptInstruction[] {
  const steps = after.worksheet.flatMap((next, sheet) => {
    const old = before.worksheet[sheet];
    // The same object on both sides can't differ, which spares comparing its parts.
    if (!old || !next || old === next) return [];
    // Names come from both states, so that a part which only one of them has is compared too.
    const parts = Object.keys({ ...old, ...next }).filter(
      (name) => !NO_CONTENT.includes(name),
    ) as (keyof WorksheetNode)[];
    return [
      ...cellsBetween(old, next, sheet),
      ...mergesBetween(old, next, sheet),
      ...parts.flatMap((name) => changesBetween(old[name], next[name], ["worksheet", sheet, name])),
    ];
  });
  const names = changesBetween(before.workbook.definedNames, after.workbook.definedNames, ["workbook", "definedNames"]);
  const persons = changesBetween(before.persons, after.persons, ["persons"]);
  return [...persons, ...names, ...steps].map((step) => keep(step, [after, before]));
}

/** Merged ranges are named by their cells, so that they can follow these. */
export function mergesBetween(before: WorksheetNode, after: WorksheetNode, sheet: number): UpdateCells[] {
  const [old, next] = [before, after].map(({ mergeCells }) => mergeCells.mergeCell.map(({ ref }) => `${ref}`));
  const refsBeside = (refs: readonly string[], others: readonly string[]) =>
    refs.filter((ref) => !others.includes(ref)).map((ref) => ({ ref }));
  // A range that grows from A1:B2 to A1:B3 has another ref, so the new one is listed to insert and
  // the old one to delete.
  const lists = { mergedCellsToInsert: refsBeside(next!, old!), mergedCellsToDelete: refsBeside(old!, next!) };
  return Object.values(lists).some(({ length }) => length)
    ? [{ t: SheetOp.UpdateCells, path: [sheet, ...WHOLE_SHEET], rows: [], sparse: true, ...lists }]
    : [];
}

function cellsBetween({ sheetData: old }: WorksheetNode, { sheetData: next }: WorksheetNode, sheet: number) {
  if (old === next) return [];
  const [written, following] = [new CellStore(), new CellStore()];
  const loose = looseCellsOf(next);
  walkChanges(old, next, (row, col) => {
    const [text, newText] = [old, next].map((cells) => formulaTextAt(cells, row, col));
    // Results are calculated anew.
    if (text !== undefined && text === newText) return;
    // One formula in place of another counts as a side effect. A number that becomes a formula, or
    // the reverse, counts as written.
    const cells = text !== undefined && newText !== undefined ? following : written;
    cells.setCell(row, col, loose.cell(row, col) ?? {});
  });
  // Each store gives one step at most, over the area it uses, and none if it is empty.
  return [written, following].flatMap((rows): EditInstruction[] => {
    const area = rows.usedArea;
    if (!area) return [];
    const sideEffect = rows === following && { sideEffect: true };
    return [{ t: SheetOp.UpdateCells, path: [sheet, ...area], rows, sparse: true, ...sideEffect }];
  });
}
