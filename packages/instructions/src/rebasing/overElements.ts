import type { ModelPath } from "@zorvy/workbook";
import type {
  DeleteElement,
  EditInstruction,
  InsertElement,
  MoveElement,
  UpdateElement,
} from "../instruction/EditInstruction.ts";
import { SheetOp } from "../instruction/SheetOp.ts";
import { goesWithCells } from "./followedFields.ts";
import { behindNaming } from "./formerName.ts";

export type ElementInstruction = UpdateElement | InsertElement | DeleteElement | MoveElement;

/** As much of an insertion, a deletion or a move as other paths depend on. */
export type ListChange =
  | { readonly t: typeof SheetOp.InsertElement | typeof SheetOp.DeleteElement; readonly path: ModelPath }
  | { readonly t: typeof SheetOp.MoveElement; readonly path: ModelPath; readonly newPath: ModelPath };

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

/** One change of a list behind another. Nothing for a move to a place that is gone. */
export function changeAfter<Change extends ListChange>(
  target: Change,
  reason: ListChange,
  yields: boolean,
): Change[] | undefined {
  const path =
    target.t === SheetOp.InsertElement ? gapAfter(target.path, reason, yields) : itemAfter(target.path, reason);
  if (!path) return [];
  if (target.t !== SheetOp.MoveElement) return [{ ...target, path }];
  const isSameItem =
    reason.t === SheetOp.MoveElement && isWithin(reason.path, target.path) && isWithin(target.path, reason.path);
  if (isSameItem) return yields ? [] : [{ ...target, path }];
  // The destination counts without the item, so it follows the other change as that would be without the item.
  const [rest] = changeAfter(reason, { t: SheetOp.DeleteElement, path: target.path }, !yields) ?? [];
  const newPath = rest ? gapAfter(target.newPath, rest, yields) : target.newPath;
  return newPath && [{ ...target, path, newPath }];
}

/** Where something stands after a change. Nothing if it is gone. */
export function itemAfter(path: ModelPath, change: ListChange): ModelPath | undefined {
  if (change.t === SheetOp.InsertElement) return stepped(path, change.path, 0, 1);
  if (isWithin(path, change.path)) {
    return change.t === SheetOp.MoveElement ? [...change.newPath, ...path.slice(change.path.length)] : undefined;
  }
  const rest = stepped(path, change.path, 1, -1);
  return change.t === SheetOp.MoveElement ? stepped(rest, change.newPath, 0, 1) : rest;
}

/** Where the place before an item is after a change, for another item to go there. */
function gapAfter(path: ModelPath, change: ListChange, yields: boolean): ModelPath | undefined {
  if (change.t === SheetOp.InsertElement)
    return stepped(path, change.path, yields || path.length > change.path.length ? 0 : 1, 1);
  if (path.length > change.path.length && isWithin(path, change.path)) return itemAfter(path, change);
  const rest = stepped(path, change.path, 1, -1);
  return change.t === SheetOp.MoveElement
    ? gapAfter(rest, { t: SheetOp.InsertElement, path: change.newPath }, yields)
    : rest;
}

/** Adds to a path's index in the list of an item, if it lies at least `from` behind that item's. */
function stepped(path: ModelPath, item: ModelPath, from: number, by: number): ModelPath {
  const depth = item.length - 1;
  const index = Number(path[depth]);
  return isWithin(path, item.slice(0, -1)) && index >= Number(item[depth]) + from ? path.with(depth, index + by) : path;
}

/** Whether a path is another one, or leads through it. */
export function isWithin(path: ModelPath, outer: ModelPath): boolean {
  return outer.length <= path.length && outer.every((step, at) => `${step}` === `${path[at]}`);
}
