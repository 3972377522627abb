import {
  boundingRange,
  containsCell,
  containsRange,
  fromA1Text,
  intersectRanges,
  limitRangeToGrid,
  type Move,
  openRange,
  type RangePath,
  type RangeTransform,
  rangeOf,
  toA1Text,
  transformRangeForCut,
} from "@zorvy/ranges";
import { CellStore, type Cells, type SpreadsheetModel, type WorkbookDraft, type WritableCells } from "@zorvy/workbook";
import { cellsOf } from "../instruction/cellsOf.ts";
import type { EditInstruction, UpdateCells } from "../instruction/EditInstruction.ts";
import { hasContent } from "../instruction/hasContent.ts";
import { SheetOp } from "../instruction/SheetOp.ts";
import { cutTransform } from "./cutTransform.ts";
import { FormulaMover, placedAt } from "./FormulaMover.ts";
import { moveReferences, SheetNames } from "./moveReferences.ts";
import { formulaTextAt, unshareAll } from "./sharedFormulas.ts";

/**
 * Rewrites all cell formulas for cut cells that are about to be written, and those among them, which still read as they did at
 * the source. Returns what restores the others.
 */
export function followCut(draft: WorkbookDraft, move: Move, content: WritableCells): EditInstruction[] {
  const { srcPath, dstPath } = move;
  const sheets = SheetNames.of(draft.model);
  const references = cutTransform(draft.model, move);
  moveCutFormulas(content, move, sheets, references);
  const cells: RangeTransform = (path) =>
    path[0] === dstPath[0] && containsRange(rangeOf(dstPath), rangeOf(path)) ? null : path;
  return new FormulaMover(sheets, { references, cells }).moveAll(draft, [srcPath[0], dstPath[0]]);
}

/** Rewrites the formulas of cut cells, which still read as they did at the source. */
export function moveCutFormulas(
  content: WritableCells,
  move: Move,
  sheets: SheetNames,
  follow: RangeTransform = (path) => transformRangeForCut(path, move),
): void {
  const { srcPath, dstPath } = move;
  unshareAll(content);
  content.walkFormulas((row, col, formula) => {
    const filled = fromA1Text(formula.ref ?? "");
    content.setFormula(row, col, {
      ...formula,
      ...(formula.validation_ !== false && {
        v_: moveReferences(formula.v_, srcPath[0], sheets, follow, dstPath[0]),
      }),
      ...(filled && { ref: toA1Text(placedAt(filled, row, col)) }),
    });
  });
}

/**
 * Where references go when cut cells come back. Those to their old place have waited for them there. The cells are several pieces where
 * other users have inserted or deleted some among them.
 */
export function returning(moves: readonly Move[]): RangeTransform {
  const whole = {
    srcPath: around(moves.map(({ srcPath }) => srcPath)),
    dstPath: around(moves.map(({ dstPath }) => dstPath)),
  };
  const source = rangeOf(whole.srcPath);
  return (path) => {
    if (path[0] !== whole.srcPath[0] || !intersectRanges(source, rangeOf(path))) return path;
    if (!containsRange(source, rangeOf(path))) return transformRangeForCut(path, whole);
    const landed = moves.flatMap((move) => {
      const common = intersectRanges(rangeOf(move.srcPath), rangeOf(path));
      return common ? [transformRangeForCut([path[0], ...common], move)] : [];
    });
    return landed.length ? around(landed) : path;
  };
}

/** The smallest range with all of these in it, which are on one sheet. */
function around(paths: readonly RangePath[]): RangePath {
  return [paths[0]![0], ...openRange(boundingRange(paths.map(rangeOf))!)];
}

/**
 * What lets formulas elsewhere follow cut cells that are about to come back. Only the `followers` have followed these with the sides of
 * their ranges. In others, a range stays that the cut would have left as it is, and so does what reads the cells that they had `replaced`.
 */
export function followCellsBack(
  model: SpreadsheetModel,
  moves: readonly Move[],
  followers: readonly UpdateCells[],
  replaced: Cells,
): EditInstruction[] {
  const sheets = SheetNames.of(model);
  const [follow, whole] = [returning(moves), around(moves.map(({ srcPath }) => srcPath))];
  const isCut = (path: RangePath) =>
    moves.some(({ srcPath }) => srcPath[0] === path[0] && containsRange(rangeOf(srcPath), rangeOf(path))) &&
    !hasContent(replaced, limitRangeToGrid(rangeOf(path)));
  const isLeft = (path: RangePath) =>
    !isCut(path) &&
    moves.every(({ srcPath, dstPath }) => transformRangeForCut(path, { srcPath: dstPath, dstPath: srcPath }) === path);
  /** Other users may have made a range larger than the cells, as a sum is once they have inserted a row below these. */
  const hasGrown = (path: RangePath) =>
    path[0] === whole[0] && containsRange(rangeOf(path), rangeOf(whole)) && !isLeft(path);
  const transform: RangeTransform = (path) => follow(hasGrown(path) ? whole : path);
  const staying: RangeTransform = (path) => (isLeft(path) ? path : transform(path));
  const followed = followers.map(({ path, rows }) => [path[0], cellsOf(rows)] as const);
  const hasFollowed = (sheet: number, row: number, col: number) =>
    followed.some(([on, cells]) => on === sheet && !!cells.formulaAt(row, col));
  const isGone = (sheet: number, row: number, col: number) =>
    moves
      .flatMap(({ srcPath, dstPath }) => [srcPath, dstPath])
      .some((path) => path[0] === sheet && containsCell(rangeOf(path), row, col));
  return model.worksheet.flatMap((worksheet, sheet): EditInstruction[] => {
    const cells = worksheet?.sheetData;
    const rows = new CellStore();
    cells?.walkFormulas((row, col, formula) => {
      if (isGone(sheet, row, col) || formula.validation_ === false) return;
      const text = formulaTextAt(cells, row, col)!;
      if (!moves.some(({ srcPath }) => srcPath[0] === sheet) && !text.includes("!")) return;
      const moved = moveReferences(text, sheet, sheets, hasFollowed(sheet, row, col) ? transform : staying);
      if (moved === text) return;
      const { t, si: _, ref, ...own } = formula;
      const kept = t === "shared" ? {} : { ...(t && { t }), ...(ref && { ref }) };
      rows.copyCell(row, col, cells);
      rows.setFormula(row, col, { ...own, ...kept, v_: moved });
    });
    const area = rows.usedArea;
    return area ? [{ t: SheetOp.UpdateCells, path: [sheet, ...area], rows, sparse: true, sideEffect: true }] : [];
  });
}
