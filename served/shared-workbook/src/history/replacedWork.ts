import { type EditInstruction, isWithin, type RemovedWork, SheetOp } from "@zorvy/instructions";
import { isEqual } from "@zorvy/utils";
import { placesElement } from "../rebasing/conflicts.ts";
import { onlyFollows } from "../rebasing/followedFields.ts";
import {
  type ElementInstruction,
  isElementInstruction,
  isRemoval,
  isSecondary,
  listChangeOf,
  placeOf,
} from "../rebasing/overElements.ts";
import { isSorting } from "../rebasing/overSorting.ts";
import { cutsCells, movesReferences, type Reason, reasonToSkip } from "../rebasing/Reason.ts";
import { transformInstructionByReason } from "../rebasing/transformInstructionByReason.ts";
import { writesCells } from "./Covers.ts";
import { nameIn } from "./RefusedEdit.ts";

/**
 * Of what another user has left no place for, what an edit has said of a rule, a chart, a sheet's paper or the like. Nobody misses what both
 * have said, or what only has to follow from the edit.
 */
export function replacedWork(
  lost: readonly EditInstruction[],
  edit: readonly EditInstruction[],
  { bundle }: Reason,
): readonly ElementInstruction[] {
  const works = lost.filter(isElementInstruction);
  if (!works.length) return works;
  const hasFollowers = movesReferences(edit) || edit.some((step) => isSorting(step) || nameIn(step) !== undefined);
  const isOfCells = edit.some(writesCells);
  const hasThreads = edit.some(({ path }) => path[2] === "threadedComments");
  return works.filter((step) => {
    if (isSecondary(step) || (hasFollowers && onlyFollows(step))) return false;
    // Whoever fills or empties cells gives them rules, or takes these away, without a thought.
    if (isOfCells && placesElement(step)) return false;
    // The note of a thread only repeats it.
    if (hasThreads && step.path[2] === "comments") return false;
    const isMet = (other: EditInstruction) => isReplacedBy(step, other) || isReplacedBy(other, step);
    if (isRemoval(step)) return bundle.some((other) => isMet(other) && !isRemoval(other));
    return !bundle.some((other) => isMet(other) && "v" in step && "v" in other && isEqual(step.v, other.v));
  });
}

/** Where `others` have said something of what an edit removes behind them. Cells that are cut take theirs along. */
export function removedWork(others: readonly Reason[], edit: readonly EditInstruction[]): readonly RemovedWork[] {
  const takenBack = others.flatMap(({ mark }) => mark?.takesBack ?? []);
  let removals = cutsCells(edit) ? [] : edit.filter(isRemoval);
  return others.toReversed().flatMap(({ bundle, names, mark }) => {
    const removed: EditInstruction[] = [];
    // The removals are looked for where their things were at that time.
    for (const step of removals.length ? bundle.toReversed() : []) {
      if (removals.some((removal) => isReplacedBy(step, removal))) removed.push(step);
      const back = listChangeOf(step) ? reasonToSkip(step, names) : [];
      for (const other of back)
        removals = removals
          .flatMap((removal) => transformInstructionByReason(removal, other, false) ?? [])
          .filter(isRemoval);
    }
    if (!mark || mark.takesBack || takenBack.includes(mark.id)) return [];
    const works = replacedWork(removed, bundle, { bundle: [], names });
    return works.map((work) => ({ by: mark.id, path: placeOf(work) }));
  });
}

/** Whether another step says something else of the same thing, or removes it. */
export function isReplacedBy(step: EditInstruction, other: EditInstruction): boolean {
  if (!isElementInstruction(step) || !isElementInstruction(other) || other.t === SheetOp.InsertElement) return false;
  return isWithin(placeOf(step), placeOf(other));
}
