import {
  cellsOf,
  type EditInstruction,
  formulaTextAt,
  looseCellsOf,
  moveReferences,
  returning,
  SheetNames,
  SheetOp,
  type UpdateCells,
} from "@zorvy/instructions";
import {
  type CellShift,
  containsRange,
  intersectRanges,
  limitRangeToGrid,
  type Move,
  type RangePath,
  type RangeTransform,
  rangeOf,
  reverseShift,
  subtractRanges,
  transformRangeForCellShift,
  WHOLE_SHEET,
} from "@zorvy/ranges";
import { isEqual } from "@zorvy/utils";
import { CellKind, CellStore, type Cells, type SpreadsheetModel } from "@zorvy/workbook";
import { ALL_PARTS, VALUE } from "./CellFormats.ts";
import {
  type Cutting,
  carried,
  cellsOverCut,
  isCutting,
  limited,
  limitedMove,
  reversed,
  type Taken,
} from "./cutCells.ts";
import { restoresFormulas } from "./fitFormulas.ts";
import type { NewerCells, ReturningCells } from "./newerCells.ts";

/**
 * What other users see of a cut: its cells are elsewhere now, together with all that was to be done to them, and those on which they
 * have been put are gone. Where a cut is taken back, nobody has been below them.
 */
export type CellMove = UpdateCells & {
  readonly moves: readonly Move[];
  /** What its user has seen where there is nothing now. Others don't know that. */
  readonly left?: Cells;
};

export function isCellMove(step: EditInstruction): step is CellMove {
  return "moves" in step && (step as CellMove).moves.length > 0;
}

interface CutPiece {
  /** What is left in the old place. */
  readonly leaving: UpdateCells;
  /** Nothing where other users have written into all of the new place. */
  readonly landing: UpdateCells | undefined;
  readonly move: Move;
}

/** The cells that a bundle takes elsewhere. These are several pieces where other users have inserted or sorted rows or columns among them. */
function piecesOf(bundle: readonly EditInstruction[], cut: Move): readonly CutPiece[] {
  const returned = bundle.flatMap((landing) => {
    const moves = landing.t === SheetOp.UpdateCells ? (landing.cameFrom ?? []) : [];
    return moves.flatMap((move): CutPiece[] => {
      const isLeft = (step: EditInstruction): step is UpdateCells =>
        step !== landing && writesWithin(step, move.srcPath);
      const leaving = bundle.find(isLeft);
      return leaving ? [{ leaving, landing: landing as UpdateCells, move }] : [];
    });
  });
  if (returned.length) return returned;
  const whole = limitedMove(cut);
  const pieces = bundle.flatMap((leaving, at): CutPiece[] => {
    if (!writesWithin(leaving, cut.srcPath)) return [];
    const srcPath = limited(leaving.path);
    const dstPath = carried(srcPath, whole);
    const landing = bundle
      .slice(at + 1)
      .findLast((step): step is UpdateCells => writesWithin(step, dstPath) && isEqual(limited(step.path), dstPath));
    const isPiece = landing ?? isEqual(srcPath, whole.srcPath);
    return isPiece ? [{ leaving, landing, move: { srcPath, dstPath } }] : [];
  });
  const found = pieces.find(({ move }) => isEqual(move, whole));
  return found ? [found] : pieces;
}

/** What other users see of the steps of a bundle that cut cells, or put them back. */
export function cellMovesIn(
  bundle: readonly EditInstruction[],
): ReadonlyMap<EditInstruction, readonly EditInstruction[]> {
  const seen = new Map<EditInstruction, readonly EditInstruction[]>();
  for (const step of bundle) {
    if (step.t !== SheetOp.UpdateCells) continue;
    const { cutOptions, cutBack } = step;
    const cut = cutOptions ?? cutBack;
    // Other users may write into cells that have only been copied.
    const pieces = cut ? piecesOf(bundle, cut) : [];
    // Each place that they leave may say so.
    if (!cut || !pieces.length || (pieces[0]!.landing?.cameFrom && seen.has(step))) continue;
    const rows = new CellStore();
    for (const written of bundle) {
      const isLanding = writesWithin(written, cut.dstPath);
      if (isLanding) rows.merge(cellsOf(written.rows));
      const isPiece = pieces.some(({ leaving, landing }) => written === leaving || written === landing);
      if (isLanding || isPiece || writesWithin(written, cut.srcPath)) seen.set(written, []);
    }
    const moves = pieces.map(({ move }) => move);
    const left = new CellStore();
    for (const { landing, move } of pieces)
      if (landing && isCutting(landing)) left.merge(cellsOf(landing.taken.seen).slice(rangeOf(move.srcPath)));
    if (cut.srcPath[0] === cut.dstPath[0]) for (const { dstPath } of moves) left.clear(rangeOf(dstPath));
    const move: CellMove = {
      t: step.t,
      path: cut.dstPath,
      rows,
      moves,
      ...(cutOptions ? { cutOptions } : { cutBack }),
      ...(left.usedArea && { left }),
    };
    const returned = pieces.flatMap(({ leaving: { cutBack: _, ...plain } }) =>
      cutBack ? withoutRanges(plain, [cut.dstPath]) : [],
    );
    seen.set(step, [move, ...returned]);
  }
  return seen;
}

function writesWithin(step: EditInstruction, path: RangePath): step is UpdateCells {
  return step.t === SheetOp.UpdateCells && !step.sparse && isWithin(step.path, path);
}

/** What comes back to the old place of cells that aren't cut after all. */
export function returningWith({ t, moves, left }: CellMove): ReturningCells[] {
  const [sheet] = moves[0]!.srcPath;
  const rows = new CellStore();
  left?.walk(WHOLE_SHEET, (row, col) => {
    const isFilled = left.kindAt(row, col) > CellKind.Blank || !!left.formulaAt(row, col);
    if (isFilled) rows.copyCell(row, col, left);
  });
  const area = rows.usedArea;
  return area ? [{ t, path: [sheet, ...area], rows, sparse: true, changed: VALUE, returns: true }] : [];
}

export function reverseMove({ t, moves, cutOptions, cutBack, left }: CellMove): CellMove {
  const cut = cutOptions ?? cutBack;
  const back = cut && reversed(cut);
  return {
    t,
    path: cut?.srcPath ?? moves[0]!.srcPath,
    rows: new CellStore(),
    moves: moves.map(reversed),
    ...(cutOptions || left ? { cutBack: back } : { cutOptions: back }),
  };
}

/** What is to be done to cells behind another user's cut. Those that are cut or come back have nothing in common with it. */
export function cellsOverMove(target: UpdateCells, reason: CellMove): UpdateCells[] {
  if (isCutting(target) || target.cutOptions || target.cutBack) return [target];
  return withoutRanges(target, coveredBy(reason))
    .flatMap((piece) => cellsOverCut(piece, reason.moves))
    .filter(({ sparse, rows }) => !sparse || cellsOf(rows).usedArea);
}

/** Whether another user's cut has put others on cells that are to be written. */
export function isCovered(target: UpdateCells, reason: CellMove): boolean {
  if (target.cutOptions) return false;
  const cells = cellsOf(target.rows);
  return coveredBy(reason).some((path) => {
    const common = path[0] === target.path[0] && intersectRanges(rangeOf(path), rangeOf(target.path));
    return common && (!target.sparse || !!cells.slice(common).usedArea);
  });
}

/** What a step has written, or put other cells on. */
export function writtenBy(step: UpdateCells): readonly UpdateCells[] {
  return isCellMove(step) ? coveredBy(step).map((path) => ({ t: step.t, path, rows: [] as const })) : [step];
}

/** Where the cells of a cut have landed on others. */
function coveredBy({ moves, cutBack }: CellMove): RangePath[] {
  if (cutBack) return [];
  return moves.flatMap(({ dstPath }) =>
    subtractRanges(
      [rangeOf(dstPath)],
      moves.flatMap(({ srcPath }) => (srcPath[0] === dstPath[0] ? [rangeOf(srcPath)] : [])),
    ).map((range): RangePath => [dstPath[0], ...range]),
  );
}

/** New cells without those in some ranges. */
export function withoutRanges(target: UpdateCells, paths: readonly RangePath[]): UpdateCells[] {
  const [sheet, ...range] = limited(target.path);
  const rest = subtractRanges(
    [range],
    paths.flatMap((path) => (path[0] === sheet ? [rangeOf(path)] : [])),
  );
  if (rest.length === 1 && isEqual(rest[0], range)) return [target];
  const cells = looseCellsOf(cellsOf(target.rows));
  return rest.map((piece) => ({ ...target, path: [sheet, ...piece], rows: cells.slice(piece) }));
}

/** A cut of cells that have been moved before it. */
export function cutOverMoves(target: UpdateCells, moves: readonly Move[]): UpdateCells {
  const follow = (path: RangePath): RangePath => {
    const move = moves.find(({ srcPath }) => isWithin(path, srcPath));
    return move ? carried(limited(path), move) : path;
  };
  const followBoth = (cut: Move) => ({
    srcPath: follow(cut.srcPath),
    dstPath: follow(cut.dstPath),
  });
  const { cutOptions, cutBack, ...plain } = target;
  const whole = moves.find(({ srcPath }) => isWithin(target.path, srcPath));
  const [piece] = whole ? cellsOverCut(plain, [whole]) : [plain];
  return {
    ...piece!,
    ...(cutOptions && { cutOptions: followBoth(cutOptions) }),
    ...(cutBack && { cutBack: followBoth(cutBack) }),
    ...(isCellMove(target) && { moves: target.moves.map(followBoth) }),
    ...(isCutting(target) && {
      taken: {
        ...target.taken,
        moves: target.taken.moves.map(followBoth),
        followed: target.taken.followed && followBoth(target.taken.followed),
      },
    }),
  };
}

function isWithin(path: RangePath, outer: RangePath): boolean {
  return path[0] === outer[0] && containsRange(limitRangeToGrid(rangeOf(outer)), limitRangeToGrid(rangeOf(path)));
}

/**
 * Lets the way back of a cut return what stands in the new place of its cells then. `model` is the workbook that the cut has led to.
 */
export function withCellsBack(
  wayBack: readonly EditInstruction[],
  model: SpreadsheetModel,
): readonly EditInstruction[] {
  const cut = wayBack.map((step) => (step.t === SheetOp.UpdateCells ? step.cutBack : undefined)).find((found) => found);
  const seen = cut && model.worksheet[cut.srcPath[0]]?.sheetData;
  if (!cut || !seen) return wayBack;
  const pieces = piecesOf(wayBack, cut).filter(({ landing }) => landing);
  if (!pieces.length) return wayBack;
  return wayBack.flatMap((step): EditInstruction | EditInstruction[] => {
    const piece = pieces.find(({ leaving, landing }) => step === leaving || step === landing);
    if (!piece) return restoresFormulas(step) ? inHalves(step, cut, model) : step;
    const { cutBack: _, cameFrom: __, ...plain } = step as UpdateCells;
    const leaves: NewerCells = { ...plain, ...(piece === pieces[0] && { cutBack: cut }), changes: ALL_PARTS };
    const moves = pieces.filter(({ landing }) => step === landing).map(({ move }) => move);
    const cells = new CellStore();
    for (const { srcPath } of moves) cells.merge(seen.slice(rangeOf(srcPath)));
    const taken: Taken = { moves, seen: cells, isBack: true };
    const returns: Cutting = { ...plain, taken };
    return step === piece.leaving ? leaves : returns;
  });
}

/** Formulas as they were before a cut, which they follow when it is taken back. */
type Followers = UpdateCells & { readonly followsCut: true };

export function followsCut(step: EditInstruction): step is Followers {
  return "followsCut" in step;
}

/** The same for a cut of whole rows or columns, for which new ones are inserted first, so that formulas follow them back. */
export function withFollowers(
  wayBack: readonly EditInstruction[],
  moves: readonly Move[],
  model: SpreadsheetModel,
): readonly EditInstruction[] {
  const rooms = wayBack.filter((step) => step.t === SheetOp.InsertCells);
  if (moves.length !== 1 || rooms.length !== 1) return wayBack;
  return wayBack.flatMap((step) => (restoresFormulas(step) ? inHalves(step, moves[0]!, model, rooms[0]) : step));
}

/**
 * Parts the formulas that follow returning cells by themselves from those that have lost something by the cut. `room` is what has been
 * inserted for the cells before.
 */
function inHalves(step: UpdateCells, cut: Move, model: SpreadsheetModel, room?: CellShift): EditInstruction[] {
  const [sheet] = step.path;
  const present = model.worksheet[sheet]?.sheetData;
  const cells = looseCellsOf(cellsOf(step.rows));
  const [following, others] = [new CellStore(), new CellStore()];
  const sheets = SheetNames.of(model);
  const follow: RangeTransform = (path) => {
    const shifted = room ? transformRangeForCellShift(path, room) : path;
    return shifted && returning([cut])(shifted);
  };
  cells.walk(WHOLE_SHEET, (row, col) => {
    const cell: RangePath = [sheet, row, col, row, col];
    const before = room ? transformRangeForCellShift(cell, reverseShift(room)) : cell;
    const text = present && before && formulaTextAt(present, before[1], before[2]);
    const isSame =
      text !== undefined &&
      text !== null &&
      moveReferences(text, sheet, sheets, follow) === cells.formulaAt(row, col)?.v_;
    (isSame ? following : others).copyCell(row, col, cells);
  });
  if (!following.usedArea) return [step];
  const followers: Followers = { ...step, rows: following, followsCut: true };
  return others.usedArea ? [followers, { ...step, rows: others }] : [followers];
}
