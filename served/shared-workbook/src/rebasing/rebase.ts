/*
 * Works out how two lists of instructions that start from the same workbook state can each run
 * behind the other. The lists are crossed like a grid: an own step passes the other steps in
 * order, and what comes out on both sides goes into the next pair. One pair that yields
 * `undefined` gives up the whole result. Sheet names are carried along with the steps, so the
 * names passed in have to be those of the common starting state.
 */
import {
  copyInstructionCells,
  type EditInstruction,
  hasContent,
  type InsertElement,
  isSheetChange,
  SheetOp,
  type UpdateElement,
} from "@zorvy/instructions";
import { intersectRanges, limitRangeToGrid, rangeOf, reverseShift } from "@zorvy/ranges";
import { isEqual, isPlainObject } from "@zorvy/utils";
import type { ModelPath } from "@zorvy/workbook";
import { omitWrittenValues } from "./omitWrittenValues.ts";
import { type RemoteChanges, renamingOf, sheetNamesAfter } from "./RemoteChanges.ts";
import { rebaseInstruction } from "./rebaseInstruction.ts";
import { listChangeOf, targetPathOf } from "./rebaseOnListChange.ts";
import { combineSortings, isSorting, rewriteSortedCells } from "./rebaseOnSorting.ts";

type Steps = readonly EditInstruction[];

interface Rebased {
  readonly own: Steps;
  readonly reason: RemoteChanges;
}

/**
 * Rebases an own edit and those of other users on each other. The own edit is later, so its values win, except for an
 * undo (`isUndo`) and side effects. Returns `undefined` if the edits are incompatible.
 */
export function rebase(own: Steps, reason: RemoteChanges, isUndo = false): Rebased | undefined {
  const both = rebaseSteps(own, reason.steps, reason.names, isUndo);
  // The names are those behind the own steps, because that is the state on which the rebased other
  // steps start.
  return both && { own: both[0], reason: { steps: both[1], names: own.reduce(sheetNamesAfter, reason.names) } };
}

/**
 * Returns the changes on which later edits are rebased if `own` is dropped: its reversal, and those of other users.
 */
export function remoteChangesWithout(own: Steps, { steps, names }: RemoteChanges): RemoteChanges {
  // The last own step is reversed first, as its positions count from what the earlier ones left.
  // The names are those after `own`, where the reversal begins.
  return { steps: [...own.toReversed().flatMap(reverseOf), ...steps], names: own.reduce(sheetNamesAfter, names) };
}

type Both = [own: Steps, others: Steps];

/** Returns `undefined` if the steps are incompatible. */
function rebaseSteps(own: Steps, others: Steps, names: readonly string[], isUndo: boolean): Both | undefined {
  // The recursion ends at a single pair. If one side is empty, the loops below leave the other
  // side as it is.
  if (own.length === 1 && others.length === 1) return rebasePair(own[0]!, others[0]!, names, isUndo);
  const rebased: Steps[] = [];
  // With own [A] and others [X, Y], A passes X, which gives A' and X'. Then A' passes Y, which
  // gives A'' and Y'. The result is [A''] and [X', Y']. A step may turn into several pieces or
  // none on the way.
  for (const step of own) {
    let pieces: Steps = [step];
    let namesNow = names;
    const carried: Steps[] = [];
    for (const other of others) {
      const both = rebaseSteps(pieces, [other], namesNow, isUndo);
      if (!both) return undefined;
      pieces = both[0];
      carried.push(both[1]);
      namesNow = sheetNamesAfter(namesNow, other);
    }
    rebased.push(pieces);
    // The next own step was made behind this one, so it has to meet the others, and the names, as
    // they are behind it too.
    others = carried.flat();
    names = sheetNamesAfter(names, step);
  }
  return [rebased.flat(), others];
}

function rebasePair(
  own: EditInstruction,
  other: EditInstruction,
  names: readonly string[],
  isUndo: boolean,
): Both | undefined {
  if (deletesWork(own, other)) return undefined;
  if (isSorting(own) && isSorting(other) && own.path[0] === other.path[0]) {
    const isApart = !intersectRanges(rangeOf(own.path), rangeOf(other.path));
    // Overlapping sortings become a single one, which goes to the side whose order wins, while the
    // other side gets nothing left to do. Sortings of separate ranges both stay unchanged.
    const last = isUndo ? combineSortings(other, own) : combineSortings(own, other);
    if (isApart || !last) return isApart ? [[own], [other]] : undefined;
    return isUndo ? [[], [last]] : [[last], []];
  }
  // Values are left out before anything is moved, while both instructions still count positions
  // from the same state.
  const left = isUndo || own.sideEffect ? omitWrittenValues(own, other) : [own];
  const moved: EditInstruction[] = [];
  for (const step of left) {
    const after = rebaseInstruction(step, other, names, true);
    if (!after) return undefined;
    moved.push(...after);
  }
  const carried: EditInstruction[] = [];
  for (const step of other.sideEffect ? omitWrittenValues(other, own) : [other]) {
    const after = rebaseInstruction(step, own, names, false);
    if (!after) return undefined;
    carried.push(...after);
  }
  // Both loops have to be done by now, since each side is rewritten with the rebased steps of the
  // other.
  const written = rewriteSortedCells(moved, own, other, carried);
  return [withFollowers(written, own, other, carried), rewriteSortedCells(carried, other, own, moved)];
}

/** Whether an edit would delete cells into which another user has concurrently written. */
function deletesWork(own: EditInstruction, other: EditInstruction): boolean {
  // Only values that a user has written directly count, not side effects, and only on the sheet
  // that `own` changes. Writing blanks doesn't stop a deletion either, because content is required
  // below.
  if (other.t !== SheetOp.UpdateCells || other.sideEffect || other.path[0] !== own.path[0]) return false;
  if (own.t === SheetOp.DeleteWorksheet)
    return hasContent(copyInstructionCells(other.rows), limitRangeToGrid(rangeOf(other.path)));
  const common = own.t === SheetOp.DeleteCells && intersectRanges(rangeOf(own.path), rangeOf(other.path));
  return !!common && hasContent(copyInstructionCells(other.rows), limitRangeToGrid(common));
}

/** Moves concurrently changed elements with their cells and sheets. Formulas in cells are adjusted separately. */
function withFollowers(moved: Steps, own: EditInstruction, other: EditInstruction, carried: Steps): Steps {
  const [next] = carried;
  // `next === other` compares identity: an instruction that came through as the same object was
  // not affected, so nothing has to follow.
  if (!moved.length || isSheetChange(own) || listChangeOf(own) || next === other) return moved;
  if (other.t === SheetOp.UpdateCells)
    return renamingOf(own) && next ? [...moved, { ...next, sideEffect: true }] : moved;
  if (other.t !== SheetOp.InsertElement && other.t !== SheetOp.UpdateElement) return moved;
  // An inserted element that has no place behind `own` is deleted again. This comes before the
  // moved steps, because `other.path` counts from the state before them.
  if (next?.t !== other.t)
    return other.t === SheetOp.InsertElement ? [{ t: SheetOp.DeleteElement, path: other.path }, ...moved] : moved;
  const [before, after] = [other, next].map(said);
  const path = targetPathOf(next);
  // Only differences become updates: with { a: 1, b: 2 } before and { a: 1, b: 3 } after, just `b`
  // is set.
  const following = (above: ModelPath, prop: string, old: unknown, v: unknown): Steps =>
    isEqual(old, v) ? [] : [{ t: SheetOp.UpdateElement, path: above, prop, v, sideEffect: true }];
  // A value without properties is replaced as a whole, through its parent and the last part of its
  // path.
  if (!isPlainObject(after)) return [...moved, ...following(path.slice(0, -1), `${path.at(-1)}`, before, after)];
  // `Object(before)` allows the lookup even if the earlier value was null or undefined.
  return [...moved, ...Object.entries(after).flatMap(([prop, v]) => following(path, prop, Object(before)[prop], v))];
}

/** Returns the value that an instruction writes. */
function said(step: UpdateElement | InsertElement): unknown {
  return step.t === SheetOp.UpdateElement ? step.v : step.content;
}

/** Returns the reversal of a step, as far as it affects positions. */
function reverseOf(step: EditInstruction): EditInstruction[] {
  switch (step.t) {
    case SheetOp.InsertCells:
    case SheetOp.DeleteCells:
      return [reverseShift(step)];
    case SheetOp.UpdateCells:
      // A row that went from 2 to 5 goes from 5 to 2. Other cell updates move nothing, so they
      // have no reversal here.
      return isSorting(step) ? [{ ...step, movedRows: step.movedRows.map(([from, to]) => [to, from]) }] : [];
    case SheetOp.InsertElement:
      return [{ t: SheetOp.DeleteElement, path: step.path }];
    case SheetOp.DeleteElement:
      return [{ t: SheetOp.InsertElement, path: step.path, content: step.content }];
    case SheetOp.MoveElement:
      return [{ t: SheetOp.MoveElement, path: step.newPath, newPath: step.path }];
    case SheetOp.AddWorksheet:
      return [{ t: SheetOp.DeleteWorksheet, path: step.path }];
    case SheetOp.DeleteWorksheet:
      return [{ t: SheetOp.AddWorksheet, path: step.path, name: "" }];
    case SheetOp.MoveWorksheet:
      // The two ids change places: a move from 1 to 3 is reversed by one from 3 to 1.
      return [{ t: SheetOp.MoveWorksheet, path: [step.newId], newId: step.path[0] }];
    default:
      return [];
  }
}
