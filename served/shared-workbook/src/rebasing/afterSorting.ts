import {
  cellsOf,
  copyToRow,
  type EditInstruction,
  looseCellsOf,
  OwnRowFormulas,
  readInSorting,
  SheetNames,
  SheetOp,
  type UpdateCells,
} from "@zorvy/instructions";
import {
  intersectRanges,
  limitRangeToGrid,
  openRange,
  type Range,
  rangeOf,
  subtractRanges,
  uniteRanges,
} from "@zorvy/ranges";
import { CellStore } from "@zorvy/workbook";
import { isMergesOnly } from "./afterShift.ts";

type Sorting = UpdateCells & Required<Pick<UpdateCells, "movedRows">>;

/** Whether an instruction moves cells to other rows. It brings them along, but none of their values is its own. */
export function isSorting(step: EditInstruction): step is Sorting {
  return step.t === SheetOp.UpdateCells && step.movedRows !== undefined;
}

/** What is written into rows goes with them when they are sorted. Of two sortings, the later one wins. */
export function afterSorting(
  target: EditInstruction,
  { path, movedRows }: Sorting,
  names: readonly string[],
): EditInstruction[] {
  if (target.t !== SheetOp.UpdateCells || target.path[0] !== path[0] || isMergesOnly(target)) return [target];
  const range = limitRangeToGrid(rangeOf(target.path));
  const common = intersectRanges(range, limitRangeToGrid(rangeOf(path)));
  if (!common) return [target];
  // Formulas no longer follow cut cells that others have torn apart.
  const { movedRows: own, cutOptions: _, cutBack: __, ...plain } = target;
  if (own) return [plain];

  const [top, left, bottom, right] = common;
  const places = new Map(movedRows);
  const old = looseCellsOf(cellsOf(target.rows));
  const cells = CellStore.fork(old);
  cells.clear(common);
  const follow = readInSorting(path, new SheetNames(names));
  const ownRows = new OwnRowFormulas();
  old.walk(common, (row, col) => copyToRow(cells, places.get(row) ?? row, col, old, row, follow, ownRows), {
    byColumns: true,
  });
  const at = (area: Range): UpdateCells => ({ ...plain, path: [path[0], ...openRange(area)], rows: cells.slice(area) });
  if (target.sparse) return cells.usedArea ? [at(cells.usedArea)] : [];
  const lines = Array.from({ length: bottom - top + 1 }, (_, index): Range => {
    const row = places.get(top + index) ?? top + index;
    return [row, left, row, right];
  });
  return uniteRanges([...subtractRanges([range], [common]), ...lines]).map(at);
}

/**
 * A sorting brings cells along as they were when it was made. So what another edit has written there meanwhile, and
 * where that is now, has to be written behind it.
 */
export function withWritten(
  steps: readonly EditInstruction[],
  sorting: EditInstruction,
  written: EditInstruction,
  now: readonly EditInstruction[],
): readonly EditInstruction[] {
  const isMet = isSorting(sorting) && written.t === SheetOp.UpdateCells && !isSorting(written) && now[0] !== written;
  return isMet ? [...steps, ...now.map((step) => ({ ...step, sideEffect: true }))] : steps;
}
