import { cellsOf, type EditInstruction, type Rows, SheetOp, type UpdateCells } from "@zorvy/instructions";
import { isWholeColumns, isWholeRows, limitRangeToGrid, type Range, rangeOf } from "@zorvy/ranges";
import { CellKind, CellStore, type Cells, columnAt, inheritedStyleAt, type SpreadsheetModel } from "@zorvy/workbook";
import { ALL_PARTS, type CellParts, NO_PART, VALUE } from "./CellFormats.ts";
import { crossingsIn } from "./lineFormats.ts";

/** To write down more formats than these would hold up who edits. */
const FEW_CELLS = 20_000;

/** Cells of whole columns that say themselves what rows lend them. Where they say nothing, they show their column. */
export type CellsAboveRows = UpdateCells & { readonly areAboveRows: true };

/** What cells were made as, by what they are with lent formats. */
const asMade = new WeakMap<Rows, Rows>();

/**
 * Lets cells without a format say the one that their row or column lends them in the workbook that a step leads to. Other users may be giving
 * these lines another one.
 */
export function withLentFormats<Step extends EditInstruction>(
  step: Step,
  { worksheet }: SpreadsheetModel,
  changes: CellParts,
): Step {
  const isOfFormats = changes !== ALL_PARTS && (changes & ~VALUE) !== NO_PART;
  if (step.t !== SheetOp.UpdateCells || step.sparse || step.movedRows || !isOfFormats) return step;
  const sheet = worksheet[step.path[0]];
  const range = rangeOf(step.path);
  if (!sheet || isWholeRows(range)) return step;
  const areColumns = isWholeColumns(range);
  const rows = CellStore.fork(cellsOf(step.rows));
  let count = 0;
  for (const [row, col] of areColumns ? crossingsIn(sheet, range) : placesIn(range)) {
    if (rows.styleAt(row, col) !== undefined || !hasNoContent(rows, row, col)) continue;
    const style = inheritedStyleAt(sheet, row, col);
    if (style === (areColumns ? (columnAt(sheet, col)?.style ?? 0) : 0)) continue;
    if (++count > FEW_CELLS) return step;
    rows.setStyle(row, col, style);
  }
  if (count) asMade.set(rows, step.rows);
  return { ...step, ...(count > 0 && { rows }), ...(areColumns && { areAboveRows: true }) };
}

/** The same with the cells as they were made, which is all that it takes where nobody else has done anything. */
export function withoutLentFormats<Step extends EditInstruction>(step: Step): Step {
  const rows = step.t === SheetOp.UpdateCells && asMade.get(step.rows);
  return rows ? { ...step, rows } : step;
}

export function hasNoContent(cells: Cells, row: number, col: number): boolean {
  return cells.kindAt(row, col) === CellKind.None || cells.isBareAt(row, col);
}

function* placesIn(range: Range): Generator<readonly [row: number, col: number]> {
  const [top, left, bottom, right] = limitRangeToGrid(range);
  if ((bottom - top + 1) * (right - left + 1) > FEW_CELLS) return;
  for (let row = top; row <= bottom; row++) for (let col = left; col <= right; col++) yield [row, col];
}
