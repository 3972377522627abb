import { cellsOf, type EditInstruction, looseCellsOf, type Rows, type UpdateCells } from "@zorvy/instructions";
import { isWholeColumns, isWholeRows, type Move, openRange, type RangePath, rangeOf, ShiftAxis } from "@zorvy/ranges";
import { CellStore, type Cells } from "@zorvy/workbook";

/** What takes whole rows or columns elsewhere, or empties their old place. All that comes to stand in them goes along. */
export type OfLines = UpdateCells & { readonly movesLines: true };

export function isOfLines(step: EditInstruction): step is OfLines {
  return "movesLines" in step;
}

/** Whether one range is of whole rows and the other one of whole columns. Whatever becomes of the ones, the others stay in their places. */
export function crossLines(path: RangePath, other: RangePath): boolean {
  const [axis, otherAxis] = [axisOf(path), axisOf(other)];
  return path[0] === other[0] && !!axis && !!otherAxis && axis !== otherAxis;
}

function axisOf(path: RangePath): ShiftAxis | undefined {
  const range = openRange(rangeOf(path));
  return isWholeRows(range) ? ShiftAxis.Y : isWholeColumns(range) ? ShiftAxis.X : undefined;
}

/** The cells of columns once rows that they cross have gone elsewhere, or the other way round. */
export function inMovedLines(rows: Rows, moves: readonly Move[]): CellStore {
  const cells = looseCellsOf(cellsOf(rows));
  const landing = moves.map((move) => movedCells(cells, move));
  for (const { srcPath } of moves) cells.clear(rangeOf(srcPath));
  for (const moved of landing) cells.merge(moved);
  return cells;
}

export function movedCells(cells: Cells, { srcPath, dstPath }: Move): CellStore {
  const moved = new CellStore();
  const [down, right] = [dstPath[1] - srcPath[1], dstPath[2] - srcPath[2]];
  cells.walk(rangeOf(srcPath), (row, col) => moved.setCell(row + down, col + right, cells.cell(row, col)));
  return moved;
}
