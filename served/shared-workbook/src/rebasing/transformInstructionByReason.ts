/*
 * Works out what one edit becomes when it has to come after another that was made for the same
 * workbook. The exported function first passes over a reason that doesn't concern others, then
 * leaves the choice to a switch on the reason's type, where the target's kind selects a rule from
 * the neighbouring modules. An instruction can meet several of the conditions for cell updates, so
 * their order is part of the logic and the first match wins. An empty array says that nothing of
 * the target is left, and undefined that the two can't be combined, so callers have to tell these
 * apart.
 */
import { cellsOf, type DeleteElement, type EditInstruction, SheetOp, type UpdateCells } from "@zorvy/instructions";
import { isOfLines } from "./acrossLines.ts";
import { ALL_PARTS } from "./CellFormats.ts";
import { cellsOverMove, cutOverMoves, isCellMove, withoutRanges } from "./cellMoves.ts";
import {
  cellsOverCut,
  deletionOverCut,
  elementOverCut,
  isCutting,
  linesAcross,
  mergesOverCut,
  movesOf,
} from "./cutCells.ts";
import { cutOverSorting } from "./cutOverSorting.ts";
import { gatheringOverShift, sortingBesideGathered } from "./gathering.ts";
import { areHidden, hiddenOverShift } from "./hiddenCells.ts";
import { overLines, rowsOverMove } from "./lineFormats.ts";
import { changesLeft, isHeld, isNewer, isReturning, isYielding } from "./newerCells.ts";
import { commonCells, isMergesOnly, overCells, overShift } from "./overCells.ts";
import { isElementInstruction, overElement } from "./overElements.ts";
import { overSheetChange } from "./overSheetChange.ts";
import {
  deletionOverSorting,
  elementOverSorting,
  hidingOverSorting,
  insertionOverSorting,
  isSorting,
  sortingOverCells,
  sortingOverLines,
  sortingOverShift,
  sortingOverSorting,
} from "./overSorting.ts";
import { concernsOthers } from "./Reason.ts";

/**
 * What an instruction becomes behind another that was made for the same workbook: itself, several pieces, or none where its
 * object is gone. Nothing where the two can't both be had. The one that `yields` leaves alone what the other has written, and
 * comes second where both insert at one place.
 */
export function transformInstructionByReason(
  target: EditInstruction,
  reason: EditInstruction,
  yields: boolean,
): EditInstruction[] | undefined {
  // The target comes back as the same object, so a caller that compares identities sees that
  // nothing has changed.
  if (!concernsOthers(reason)) return [target];
  const steps = transform(target, reason, yields);
  // Only a deletion that remembers what it took away needs this step, since its remembered content
  // has to follow changes to cells and sheets as well.
  const isFollowed =
    target.t === SheetOp.DeleteElement && target.content !== undefined && !isElementInstruction(reason);
  return isFollowed ? steps?.map((step) => ({ ...step, content: contentAfter(target, reason) })) : steps;
}

/** What a deletion has taken away, as it would be now. If the deletion is given up, that is what has come back. */
function contentAfter({ path, content }: DeleteElement, reason: EditInstruction): unknown {
  // The content goes through the same rules as if it were being inserted at that path. If no
  // insertion comes out, it stays as it was.
  const [step] = transform({ t: SheetOp.InsertElement, path, content }, reason, true) ?? [];
  return step?.t === SheetOp.InsertElement ? step.content : content;
}

/** The cells without what other users have changed of them. */
function besideCells(target: UpdateCells, reason: UpdateCells): UpdateCells[] {
  // What each side claims to change: a yielding instruction says it in `changed`, a newer one in
  // `changes`, and any other counts as changing all parts.
  const [own, others] = [target, reason].map((step) =>
    isYielding(step) ? step.changed : isNewer(step) ? step.changes : ALL_PARTS,
  );
  const left = changesLeft(own!, others!);
  // Getting `own` itself back means that the other has taken none of its parts, so the target
  // needn't be split.
  if (left === own) return [target];
  // Otherwise the target splits in two: outside the other's cells it keeps everything, and on the
  // common cells only the parts in `left`. The second portion is dropped if no part is left.
  const rest = overCells(target, reason);
  return left && rest[0] !== target
    ? [
        ...rest,
        ...commonCells(target, reason).map((step) => ({ ...step, [isNewer(step) ? "changes" : "changed"]: left })),
      ]
    : rest;
}

/**
 * A sparse update without used cells would write nothing. One that isn't sparse is kept even if
 * its rows are empty.
 */
function writesAny({ sparse, rows }: UpdateCells): boolean {
  return !sparse || !!cellsOf(rows).usedArea;
}

/**
 * It doesn't call contentAfter, which can therefore use it without going round in circles.
 */
function transform(target: EditInstruction, reason: EditInstruction, yields: boolean): EditInstruction[] | undefined {
  switch (reason.t) {
    case SheetOp.AddWorksheet:
    case SheetOp.DeleteWorksheet:
    case SheetOp.MoveWorksheet:
      return overSheetChange(target, reason, yields);
    case SheetOp.InsertCells:
    case SheetOp.DeleteCells:
      // This comes before the test for sortings because hidden cells follow shifts by a rule of
      // their own.
      if (areHidden(target)) return hiddenOverShift(target, reason);
      return isSorting(target)
        ? sortingOverShift(target, reason, yields)?.map((sorting) => gatheringOverShift(sorting, reason))
        : overShift(target, reason, yields);
    case SheetOp.UpdateCells: {
      // Moves, sortings and pure merges are let through here, since branches further down deal
      // with them.
      if (
        isCellMove(reason) &&
        target.t === SheetOp.UpdateCells &&
        !isCellMove(target) &&
        !isSorting(target) &&
        !isMergesOnly(target)
      )
        return cellsOverMove(target, reason);
      const saysMerges = target.t === SheetOp.UpdateCells && isMergesOnly(target);
      const takesAlong = isElementInstruction(target) || saysMerges;
      // Elements and merges follow the `moves` of a cell move directly. For other targets movesOf
      // decides, and an empty list skips the branches that ask for moves.
      const moves = isCellMove(reason) && takesAlong ? reason.moves : movesOf(reason);
      const across = isOfLines(reason) && moves.length ? linesAcross(target, moves) : undefined;
      if (across) return [across];
      if (isOfLines(reason) && moves[0] && isSorting(target)) return sortingOverLines(target, moves[0]);
      if (isOfLines(reason) && target.t === SheetOp.UpdateRows) return rowsOverMove(target, moves);
      // Merges and cell moves must be picked out before the branch for ordinary cells below, which
      // would otherwise take them too.
      if (moves.length && saysMerges) return mergesOverCut(target, moves);
      if (moves.length && isCellMove(target)) return [cutOverMoves(target, moves)];
      if (moves.length && isElementInstruction(target)) return [elementOverCut(target, moves)];
      if (moves.length && target.t === SheetOp.DeleteCells) {
        // Rows on which cells lie that go back have been deleted with what was below these.
        const isBack = isCutting(reason) && reason.taken.isBack && !isOfLines(reason);
        return isBack ? [target] : deletionOverCut(target, moves, isOfLines(reason));
      }
      if (moves.length && target.t === SheetOp.UpdateCells && !isSorting(target)) return cellsOverCut(target, moves);
      if (target.t === SheetOp.DeleteCells && isSorting(reason)) return deletionOverSorting(target, reason, yields);
      if (target.t === SheetOp.InsertCells && isSorting(reason)) return insertionOverSorting(target, reason);
      if (isElementInstruction(target) && isSorting(reason)) return [elementOverSorting(target, reason)];
      if (target.t === SheetOp.UpdateRows && isSorting(reason)) return hidingOverSorting(target, reason);
      // From here on both are updates of cells, and any other target is left as it is.
      if (target.t !== SheetOp.UpdateCells) return [target];
      if (isSorting(target) && isSorting(reason)) {
        const sorting = sortingBesideGathered(target, reason);
        return sorting ? [sorting] : sortingOverSorting(target, reason, yields);
      }
      if (isSorting(target)) return sortingOverCells(target, reason);
      if (isSorting(reason)) return cutOverSorting(target, reason);
      if (areHidden(target) || isMergesOnly(target)) return [target];
      // The target gives way here even if `yields` is false. Pieces that no longer write anything
      // are filtered out, which may leave an empty array.
      if (isReturning(reason) || (areHidden(reason) && !isHeld(target) && !isCutting(target)))
        return besideCells(target, reason).filter(writesAny);
      // The one that doesn't yield comes later and overwrites, so it stays whole.
      if (!yields || isNewer(target)) return [target];
      // Cut cells may go to a place that meets their old one. What other users have written there is theirs, and goes along.
      const others = isCutting(target)
        ? withoutRanges(
            reason,
            target.taken.moves.map(({ srcPath }) => srcPath),
          )
        : [reason];
      // Each part of the other's writing is taken off the pieces left by the previous one. Without
      // such parts, the target comes out unchanged.
      return others.reduce<UpdateCells[]>(
        (pieces, other) => pieces.flatMap((piece) => besideCells(piece, other)),
        [target],
      );
    }
    case SheetOp.UpdateColumns:
    case SheetOp.UpdateRows:
      // Rows only compete with rows, and columns with columns.
      return yields && target.t === reason.t ? overLines(target, reason) : [target];
    default:
      return overElement(target, reason, yields);
  }
}
