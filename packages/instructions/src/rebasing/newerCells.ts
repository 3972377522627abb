import { intersectRanges, limitRangeToGrid, type Range, rangeOf, WHOLE_SHEET } from "@zorvy/ranges";
import { isEqual } from "@zorvy/utils";
import { CellKind, CellStore, type Cells, type SpreadsheetModel, type WorkbookDraft } from "@zorvy/workbook";
import { formulaTextAt, looseCellsOf } from "../formulas/sharedFormulas.ts";
import { movesCells } from "../instruction/cellsAfterStep.ts";
import { cellsOf } from "../instruction/cellsOf.ts";
import type { EditInstruction, UpdateCells } from "../instruction/EditInstruction.ts";
import { SheetOp } from "../instruction/SheetOp.ts";
import type { OfLines } from "./acrossLines.ts";

/**
 * Cells that come behind what another user has written into them. They win, but only in what they have changed: somebody who
 * colours a column leaves alone what is typed into it meanwhile.
 */
export type NewerCells = UpdateCells & { readonly changes: Changes };

/** To compare more cells than these would hold up who writes them. */
const FEW_CELLS = 20_000;

type Changes = NonNullable<UpdateCells["meant"]>;

/** Cells that leave alone what another user has written into them. They still do the rest of what they were to change. */
export type YieldingCells = UpdateCells & { readonly changed: Changes };

/**
 * Cells that are there again, since nothing has come of the edit that had emptied them. What its user has written into them since was
 * meant for empty ones, and leaves them alone.
 */
export type ReturningCells = YieldingCells & { readonly returns: true };

/** What a calculation has found for the formulas that it has seen. */
type Results = UpdateCells & { readonly isCalculated: true };

export function asResults(step: UpdateCells): Results {
  return { ...step, isCalculated: true };
}

export function isCalculated(step: EditInstruction): step is Results {
  return "isCalculated" in step;
}

export function isNewer(step: EditInstruction): step is NewerCells {
  return "changes" in step;
}

/** Sorted rows go whole. */
export function withChanged(step: UpdateCells, changed: Changes): UpdateCells {
  return changed === "both" || step.movedRows ? step : ({ ...step, changed } as YieldingCells);
}

export function isYielding(step: EditInstruction): step is YieldingCells {
  return "changed" in step;
}

export function isReturning(step: EditInstruction): step is ReturningCells {
  return "returns" in step;
}

/** Lets cells lose nothing to others' for now, since something else tells what these have written above them. */
export function hold<Step extends EditInstruction>(step: Step): Step {
  if (step.t !== SheetOp.UpdateCells || step.movedRows || isNewer(step)) return step;
  return { ...step, changes: isYielding(step) ? step.changed : "both" };
}

/** Lets newer cells, and those that were held, leave alone what others have written into them. */
export function release<Step extends EditInstruction>(step: Step): Step {
  if (!isNewer(step)) return step;
  const { changes, ...cells } = step;
  return withChanged(cells, changes) as EditInstruction as Step;
}

/** `before` are the sheet's cells as the instruction has found them. */
export function asNewer(step: UpdateCells, before: Cells): NewerCells {
  return { ...step, changes: changesOf(step, before) };
}

/**
 * Tells what the steps of a bundle change of the cells that they write, one after another. Behind cells or sheets that have moved,
 * nobody knows what one has found. Nobody looks at more than `limit` cells.
 */
export function changesIn({ worksheet }: SpreadsheetModel, limit = FEW_CELLS): (step: EditInstruction) => Changes {
  const written: UpdateCells[] = [];
  let isInPlace = true;
  return (step) => {
    isInPlace &&= !movesCells(step);
    if (step.t !== SheetOp.UpdateCells) return "both";
    if (step.meant) return step.meant;
    const { path } = step;
    const former = written.filter(
      (other) => other.path[0] === path[0] && intersectRanges(rangeOf(other.path), rangeOf(path)),
    );
    written.push(step);
    const before = worksheet[path[0]]?.sheetData;
    const range = limitRangeToGrid(rangeOf(path));
    const most = former.length ? Math.min(limit, FEW_CELLS) : limit;
    const isLarge = (range[2] - range[0] + 1) * (range[3] - range[1] + 1) > most;
    return isInPlace && before && !isLarge ? changesOf(step, cellsAfter(before, former, range)) : "both";
  };
}

/** The cells of a range once these steps have written there. */
function cellsAfter(before: Cells, steps: readonly UpdateCells[], range: Range): Cells {
  if (!steps.length) return before;
  const cells = CellStore.fork(before.slice(range));
  for (const { path, rows, sparse } of steps) {
    const common = intersectRanges(limitRangeToGrid(rangeOf(path)), range);
    if (!common) continue;
    const content = cellsOf(rows).slice(common);
    if (!sparse) cells.clear(common);
    content.walk(common, (row, col) => cells.copyCell(row, col, content));
  }
  return cells;
}

/** What is left to an instruction where another user has written into its cells. */
export function changesLeft(own: Changes, others: Changes): Changes | undefined {
  if (others === "nothing") return own;
  if (own === "nothing" || others === "both" || own === others) return undefined;
  return others === "values" ? "formats" : "values";
}

function changesOf(step: UpdateCells, before: Cells): Changes {
  const after = cellsOf(step.rows);
  const range = limitRangeToGrid(rangeOf(step.path));
  const differ = (isSame: (row: number, col: number) => boolean) => {
    let isFound = false;
    const visit = (row: number, col: number) => (isFound ||= !isSame(row, col));
    after.walk(range, visit, { byColumns: true });
    if (!isFound && !step.sparse) before.walk(range, visit, { byColumns: true });
    return isFound;
  };
  const hasValues = differ((row, col) => hasSameValue(before, after, row, col));
  const hasFormats = differ((row, col) => before.styleAt(row, col) === after.styleAt(row, col));
  return hasValues ? (hasFormats ? "both" : "values") : hasFormats ? "formats" : "nothing";
}

/** The instruction that does this to a draft. */
export function fitCells(draft: WorkbookDraft, kept: NewerCells | YieldingCells, isRebased: boolean): UpdateCells {
  type Kept = UpdateCells & Partial<NewerCells & YieldingCells & OfLines>;
  const { changed, changes = changed, movesLines: _, ...step } = kept as Kept;
  const present = draft.model.worksheet[step.path[0]]?.sheetData;
  if (!isRebased || !present) return step;
  const fitted = changes === "both" ? step : besidePresent(step, changes, present);
  return changesOf(fitted, present) === changes ? fitted : { ...fitted, meant: changes };
}

/** Cells that take from the present ones what they don't change. */
function besidePresent(step: UpdateCells, changes: Changes | undefined, present: Cells): UpdateCells {
  const range = limitRangeToGrid(rangeOf(step.path));
  const own = looseCellsOf(cellsOf(step.rows));
  const [values, formats] = [changes === "values" ? own : present, changes === "formats" ? own : present];
  const merged = CellStore.fork(values === own ? own : listed(looseCellsOf(present.slice(range)), step, own));
  const restyle = (row: number, col: number) => {
    const style = formats.styleAt(row, col);
    if (style || merged.kindAt(row, col) !== CellKind.None) merged.setStyle(row, col, style);
  };
  own.walk(range, restyle);
  if (!step.sparse) present.walk(range, restyle);
  return { ...step, rows: merged };
}

/**
 * The results whose formula is still there. Where others have made a deletion impossible, those from behind it name cells that
 * are gone, and the formulas that have come back mustn't be lost to them.
 */
export function fitResults(draft: WorkbookDraft, { isCalculated: _, ...step }: Results): UpdateCells {
  const present = draft.model.worksheet[step.path[0]]?.sheetData;
  if (!present) return step;
  const found = cellsOf(step.rows);
  const rows = new CellStore();
  found.walk(WHOLE_SHEET, (row, col) => {
    const isSame =
      isEqual(found.formulaAt(row, col), present.formulaAt(row, col)) ||
      formulaTextAt(found, row, col) === formulaTextAt(present, row, col);
    if (isSame) rows.copyCell(row, col, found);
  });
  return { ...step, rows };
}

/** The cells that an instruction writes. */
function listed(cells: CellStore, { sparse }: UpdateCells, own: Cells): CellStore {
  if (!sparse) return cells;
  const some = new CellStore();
  own.walk(WHOLE_SHEET, (row, col) => some.copyCell(row, col, cells));
  return some;
}

export function hasSameValue(one: Cells, other: Cells, row: number, col: number): boolean {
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
