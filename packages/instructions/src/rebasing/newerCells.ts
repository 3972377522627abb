import { limitRangeToGrid, rangeOf, WHOLE_SHEET } from "@zorvy/ranges";
import { isEqual } from "@zorvy/utils";
import { CellKind, CellStore, type Cells, type WorkbookDraft } from "@zorvy/workbook";
import { looseCellsOf } from "../formulas/sharedFormulas.ts";
import { cellsOf } from "../instruction/cellsOf.ts";
import type { EditInstruction, UpdateCells } from "../instruction/EditInstruction.ts";

/**
 * Cells that come behind what another user has written into them. They win, but only in what they have changed: somebody who
 * colours a column leaves alone what is typed into it meanwhile.
 */
export type NewerCells = UpdateCells & { readonly changes: "values" | "formats" | "both" };

export function isNewer(step: EditInstruction): step is NewerCells {
  return "changes" in step;
}

/** `before` are the sheet's cells as the instruction has found them. */
export function asNewer(step: UpdateCells, before: Cells): NewerCells {
  const after = cellsOf(step.rows);
  const range = limitRangeToGrid(rangeOf(step.path));
  const differ = (isSame: (row: number, col: number) => boolean) => {
    let isFound = false;
    const visit = (row: number, col: number) => (isFound ||= !isSame(row, col));
    after.walk(range, visit, { byColumns: true });
    if (!isFound && !step.sparse) before.walk(range, visit, { byColumns: true });
    return isFound;
  };
  if (!differ((row, col) => hasSameValue(before, after, row, col))) return { ...step, changes: "formats" };
  if (!differ((row, col) => before.styleAt(row, col) === after.styleAt(row, col)))
    return { ...step, changes: "values" };
  return { ...step, changes: "both" };
}

/** The instruction that does this to a draft. */
export function fitNewerCells(draft: WorkbookDraft, { changes, ...step }: NewerCells): UpdateCells {
  const present = draft.model.worksheet[step.path[0]]?.sheetData;
  if (changes === "both" || !present) return step;
  const range = limitRangeToGrid(rangeOf(step.path));
  const own = looseCellsOf(cellsOf(step.rows));
  const [values, formats] = changes === "values" ? [own, present] : [present, own];
  const merged = CellStore.fork(values === own ? own : listed(looseCellsOf(present.slice(range)), step, own));
  const restyle = (row: number, col: number) => merged.setStyle(row, col, formats.styleAt(row, col));
  own.walk(range, restyle);
  if (!step.sparse) present.walk(range, restyle);
  return { ...step, rows: merged };
}

/** The cells that an instruction writes. */
function listed(cells: CellStore, { sparse }: UpdateCells, own: Cells): CellStore {
  if (!sparse) return cells;
  const some = new CellStore();
  own.walk(WHOLE_SHEET, (row, col) => some.copyCell(row, col, cells));
  return some;
}

function hasSameValue(one: Cells, other: Cells, row: number, col: number): boolean {
  const kind = valueKindAt(one, row, col);
  return (
    kind === valueKindAt(other, row, col) &&
    one.numberAt(row, col) === other.numberAt(row, col) &&
    one.textAt(row, col) === other.textAt(row, col) &&
    isEqual(one.formulaAt(row, col), other.formulaAt(row, col))
  );
}

function valueKindAt(cells: Cells, row: number, col: number): CellKind {
  return Math.max(cells.kindAt(row, col), CellKind.Blank);
}
