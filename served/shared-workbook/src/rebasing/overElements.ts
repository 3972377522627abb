import {
  changeAfter,
  type DeleteElement,
  type EditInstruction,
  type InsertElement,
  isWithin,
  itemAfter,
  type ListChange,
  type MoveElement,
  SheetOp,
  type UpdateElement,
} from "@zorvy/instructions";
import type { ModelPath } from "@zorvy/workbook";
import { goesWithCells } from "./followedFields.ts";
import { behindNaming } from "./formerName.ts";

export type ElementInstruction = UpdateElement | InsertElement | DeleteElement | MoveElement;

/** What an instruction does to a list of elements, or to that of the sheets. */
export function listChangeOf(step: EditInstruction): ListChange | undefined {
  switch (step.t) {
    case SheetOp.AddWorksheet:
      return { t: SheetOp.InsertElement, path: step.path };
    case SheetOp.DeleteWorksheet:
      return { t: SheetOp.DeleteElement, path: step.path };
    case SheetOp.MoveWorksheet:
      return { t: SheetOp.MoveElement, path: step.path, newPath: [step.newId] };
    default:
      return isElementInstruction(step) && step.t !== SheetOp.UpdateElement ? step : undefined;
  }
}

export function isElementInstruction(step: EditInstruction): step is ElementInstruction {
  return (
    step.t === SheetOp.UpdateElement ||
    step.t === SheetOp.InsertElement ||
    step.t === SheetOp.DeleteElement ||
    step.t === SheetOp.MoveElement
  );
}

export function isIndexStep(step: string | number | undefined): boolean {
  return /^\d+$/.test(`${step}`);
}

/** The path of what an instruction sets, inserts, deletes or moves. */
export function placeOf(step: ElementInstruction): ModelPath {
  return step.t === SheetOp.UpdateElement ? [...step.path, step.prop] : step.path;
}

/** The steps inside a sheet's own filter that lead to what an instruction changes. None lead to the filter itself. */
export function placeInFilter(step: EditInstruction): ModelPath | undefined {
  const place = isElementInstruction(step) ? placeOf(step) : [];
  return place[0] === "worksheet" && place[2] === "autoFilter" ? place.slice(3) : undefined;
}

/** Whether a step says what a filter lets through in one column. */
export function isCondition(step: EditInstruction): boolean {
  return isElementInstruction(step) && placeOf(step).at(-2) === "filterColumn";
}

/** Whether a sheet gets a filter. */
export function bringsFilter(step: EditInstruction): boolean {
  return step.t === SheetOp.UpdateElement && placeInFilter(step)?.length === 0 && !!(step.v as { ref?: string })?.ref;
}

/** Whether a sheet loses its filter. */
export function takesFilter(step: EditInstruction): boolean {
  return placeInFilter(step)?.length === 0 && !bringsFilter(step);
}

/** Whether a filter goes to another sheet, as it does with cut cells. */
export function movesFilter(bundle: readonly EditInstruction[]): boolean {
  const taking = bundle.find(takesFilter);
  return !!taking && bundle.some((step) => bringsFilter(step) && step.path[1] !== taking.path[1]);
}

/** Whether a step only notes how rows were sorted last. */
export function notesSorting(step: EditInstruction): boolean {
  return isElementInstruction(step) && placeOf(step).includes("sortState");
}

/** Whether it leaves its place to what a user has set, since it only follows from an edit, as the numbers of rules below a new one do. */
export function isSecondary(step: EditInstruction): boolean {
  return !!step.sideEffect || notesSorting(step) || (step.t === SheetOp.UpdateElement && step.prop === "priority");
}

export function isRemoval(step: EditInstruction): step is DeleteElement | UpdateElement {
  return step.t === SheetOp.DeleteElement || (step.t === SheetOp.UpdateElement && (step.v ?? undefined) === undefined);
}

/** Whether it is about something inside of what another step removes. */
export function isRemovedBy(step: EditInstruction, other: EditInstruction): boolean {
  if (!isRemoval(other) || !isElementInstruction(step)) return false;
  const [place, removed] = [placeOf(step), placeOf(other)];
  return place.length > removed.length && isWithin(place, removed);
}

/** What holds words that a user has written beside the cells. */
const WORDS = /^worksheet\.\d+\.(comments|threadedComments)\b|\btxBody\b/;

/**
 * Whether a removal leaves alone what another step has changed inside. What a user removes whole is gone, unless other users have written
 * something there meanwhile. Undo and redo take nothing from other users' work.
 */
export function sparesChange(removal: EditInstruction, change: EditInstruction): boolean {
  const isWritten = isElementInstruction(change) && WORDS.test(placeOf(change).join("."));
  return (!!removal.rollback || isWritten) && !goesWithCells(change) && !isSecondary(change) && !isRemoval(change);
}

/** Whether it leaves its place to the other step, whoever comes first. */
function leavesPlace(step: ElementInstruction, other: ElementInstruction): boolean {
  // Who takes something out of what another one replaces has taken out as much of that.
  const isTakenAnyway = isRemoval(step) && isWithin(step.path, placeOf(other));
  return isSecondary(step) || isTakenAnyway || (isRemovedBy(step, other) && !sparesChange(other, step));
}

export function atPlace<Step extends ElementInstruction>(step: Step, place: ModelPath): Step {
  return step.t === SheetOp.UpdateElement
    ? { ...step, path: place.slice(0, -1), prop: `${place.at(-1)}` }
    : { ...step, path: place };
}

export function overElement(
  target: EditInstruction,
  reason: ElementInstruction,
  yields: boolean,
): EditInstruction[] | undefined {
  if (!isElementInstruction(target)) return [target];
  const [place, other] = [placeOf(target), placeOf(reason)];
  const isSame = isWithin(place, other) || placesSameNote(place, other);
  const isReplaced =
    reason.t === SheetOp.UpdateElement && isSame && (target.t === SheetOp.UpdateElement || place.length > other.length);
  const replaces = target.t === SheetOp.UpdateElement && isWithin(other, place) && other.length > place.length;
  const isLeaving = leavesPlace(target, reason);
  const isWeaker = isLeaving === leavesPlace(reason, target) ? yields : isLeaving;
  if (isWeaker && (isReplaced || replaces)) return [];
  if (reason.t === SheetOp.UpdateElement) return [behindNaming(target, reason)];
  if (target.t !== SheetOp.UpdateElement) return changeAfter(target, reason, yields);
  const moved = itemAfter(place, reason);
  return moved ? [atPlace(target, moved)] : [];
}

/** Whether both say on which cell a note's box is: its row and its column are nothing without each other. */
function placesSameNote(place: ModelPath, other: ModelPath): boolean {
  const data = place.slice(0, place.indexOf("clientData") + 1);
  const isPart = (path: ModelPath) => /^(row|column|anchor)$/.test(`${path[data.length]}`);
  return data.length > 0 && isPart(place) && isPart(other) && isWithin(other, data);
}
