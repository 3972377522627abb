/*
 * Carries a cut, or cells on their way back, over a sorting of rows. `piecesOver` turns the moved
 * rows into blocks that shift as one, and `cutOverSorting` uses these in two ways: `movesBehind`
 * may split the places that cells come from, while `follow` accepts a range only in one piece. For
 * a cut with `cutOptions`, `landingAfter` then shifts the target cells and adapts their formulas
 * to the new source rows.
 */
import { shiftFormulaRelative } from "@zorvy/formulas";
import { cellsOf, looseCellsOf, type UpdateCells } from "@zorvy/instructions";
import { intersectRanges, limitRangeToGrid, type Move, type RangePath, rangeOf, subtractRanges } from "@zorvy/ranges";
import type { Cells } from "@zorvy/workbook";
import { isOfLines, movedCells } from "./acrossLines.ts";
import { type CellMove, isCellMove } from "./cellMoves.ts";
import { isCutting, limited, movesBehind, type PiecesOf } from "./cutCells.ts";
import { cutsAfter, moveAfter } from "./overCells.ts";
import { cellsOverSorting, inSortedRows, type Sorting } from "./overSorting.ts";

/**
 * Cells that are written, cut or put back while a user sorts their rows go with these. Nothing where the rows of a cut no longer lie
 * next to each other, since formulas couldn't follow it.
 */
export function cutOverSorting(target: UpdateCells, sorting: Sorting): UpdateCells[] | undefined {
  const { cutOptions, cutBack } = target;
  // Whole rows go elsewhere with whatever stands in them.
  if (isOfLines(target) && cutOptions) return [target];
  const isCut = isCutting(target) || isCellMove(target) || cutOptions || cutBack;
  if (isOfLines(target) || !isCut) return cellsOverSorting(target, sorting);
  const piecesOf = piecesOver(sorting);
  // A range that also has columns beside the sorted area falls into staying and moved pieces once
  // one of its rows moves, so it has no single new place either.
  const follow = (path: RangePath) => {
    const [piece, ...others] = piecesOf(path);
    return others.length ? undefined : piece?.[1];
  };
  const isOnSheet = (moves: readonly Move[]) => moves.some(({ srcPath }) => srcPath[0] === sorting.path[0]);
  const sorted = (cells: Cells) => {
    const [, , left, , right] = limited(sorting.path);
    return inSortedRows(cells, sorting, [left, right]);
  };
  // If the `cutBack` gets lost here, an empty object takes the place of this result, and the
  // spreads below keep the one that `target` has.
  const next = cutsAfter(target, follow);
  // Cells can come back to several places.
  const cuts = cutBack && !next.cutBack ? {} : next;
  if (isCellMove(target)) {
    const { moves, left } = target;
    // Only moves that start on the sorted sheet matter here. One that merely ends there leaves
    // these cells in their order.
    const seen = left && isOnSheet(moves) ? { left: sorted(left) } : {};
    const landing = cuts.cutOptions && cutOptions ? landingAfter(target, cutOptions, cuts.cutOptions) : target;
    const moved: CellMove = { ...landing, ...cuts, ...seen, moves: movesBehind(moves, piecesOf) };
    return [moved];
  }
  const taken = isCutting(target) && {
    taken: {
      ...target.taken,
      moves: movesBehind(target.taken.moves, piecesOf),
      ...(target.taken.isBack && meetsRows(target, sorting) && { isSorted: true }),
      seen: isOnSheet(target.taken.moves) ? sorted(target.taken.seen) : target.taken.seen,
      followed: target.taken.followed && moveAfter(target.taken.followed, follow),
    },
  };
  // `cuts` has to be spread after the landing, which still carries the old `cutOptions` of
  // `target`.
  if (cutOptions)
    return cuts.cutOptions && [{ ...landingAfter(target, cutOptions, cuts.cutOptions), ...cuts, ...taken }];
  return cellsOverSorting({ ...target, ...cuts, ...taken }, sorting);
}

function meetsRows({ path }: UpdateCells, sorting: Sorting): boolean {
  return path[0] === sorting.path[0] && !!intersectRanges(rangeOf(limited(path)), rangeOf(limited(sorting.path)));
}

/** Cut cells in their new place. Their formulas still read as they did in the old one. */
function landingAfter(target: UpdateCells, old: Move, next: Move): UpdateCells {
  // The source rows decide how formulas shift, the destination rows where the cells land. If a cut
  // from row 5 to row 20 has its source sorted to row 8, formulas shift from row 5 to row 8 while
  // `down` is 0 and the cells stay at row 20.
  const [from, to] = [old, next].map(({ srcPath }) => [srcPath[1], 0] as const);
  const down = next.dstPath[1] - old.dstPath[1];
  if (from![0] === to![0] && !down) return target;
  const srcPath = limited(target.path);
  const [sheet, top, left, bottom, right] = srcPath;
  const path: RangePath = [sheet, top + down, left, bottom + down, right];
  const rows = movedCells(looseCellsOf(cellsOf(target.rows)), { srcPath, dstPath: path });
  rows.walkFormulas((row, col, formula) => {
    const v_ = formula.validation_ === false ? formula.v_ : shiftFormulaRelative(formula.v_, from!, to!);
    rows.setFormula(row, col, { ...formula, v_ });
  });
  return { ...target, path, rows };
}

/** Where the pieces of a range are once rows have been sorted. */
function piecesOver({ path, movedRows }: Sorting): PiecesOf {
  const places = new Map(movedRows);
  const area = limitRangeToGrid(rangeOf(path));
  return (old) => {
    const common = old[0] === path[0] && intersectRanges(limitRangeToGrid(rangeOf(old)), area);
    if (!common) return [[old, old]];
    const [top, left, bottom, right] = common;
    const moved: { first: number; last: number; down: number }[] = [];
    // Neighbouring rows with the same shift form one block. With 2 to 4, 3 to 2 and 4 to 3, the
    // shifts are 2, -1 and -1, which gives the blocks 2 to 2 and 3 to 4. A row that stays ends a
    // block, since the next row no longer adjoins its `last`.
    for (let row = top; row <= bottom; row++) {
      const down = (places.get(row) ?? row) - row;
      const piece = moved.at(-1);
      if (piece?.last === row - 1 && piece.down === down) piece.last = row;
      else if (down) moved.push({ first: row, last: row, down });
    }
    if (!moved.length) return [[old, old]];
    const pathOf = (first: number, last: number): RangePath => [path[0], first, left, last, right];
    // Subtracting from the whole old range, not from `common`, keeps the cells outside the sorted
    // area among the pieces.
    const staying = subtractRanges(
      [limitRangeToGrid(rangeOf(old))],
      moved.map(({ first, last }) => rangeOf(pathOf(first, last))),
    ).map((range): RangePath => [path[0], ...range]);
    return [
      ...staying.map((piece) => [piece, piece] as const),
      ...moved.map(({ first, last, down }) => [pathOf(first, last), pathOf(first + down, last + down)] as const),
    ];
  };
}
