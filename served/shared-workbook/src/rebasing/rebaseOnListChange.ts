/*
 * Adjusts instructions on elements to insertions, deletions and moves in the lists that their
 * paths run through. Changes of worksheets are translated into the same list form, so one set of
 * path rules serves both. An empty result means that nothing is left of the instruction.
 */
import {
  type DeleteElement,
  type EditInstruction,
  type InsertElement,
  type ListChange,
  type MoveElement,
  rebaseItemPath,
  rebaseListChange,
  SheetOp,
  type UpdateElement,
} from "@zorvy/instructions";
import type { ModelPath } from "@zorvy/workbook";

export type ElementInstruction = UpdateElement | InsertElement | DeleteElement | MoveElement;

export function isElementInstruction(step: EditInstruction): step is ElementInstruction {
  return (
    step.t === SheetOp.UpdateElement ||
    step.t === SheetOp.InsertElement ||
    step.t === SheetOp.DeleteElement ||
    step.t === SheetOp.MoveElement
  );
}

/** Returns how an instruction changes a list of elements or sheets. */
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

/** Returns the path that an instruction sets, inserts, deletes or moves. */
export function targetPathOf(step: ElementInstruction): ModelPath {
  // An update keeps its last step apart in `prop`. With path ["worksheet", 2] and prop "name", the
  // full path is ["worksheet", 2, "name"], and `withTargetPath` splits it up again the same way.
  return step.t === SheetOp.UpdateElement ? [...step.path, step.prop] : step.path;
}

export function withTargetPath<Step extends ElementInstruction>(step: Step, place: ModelPath): Step {
  return step.t === SheetOp.UpdateElement
    ? { ...step, path: place.slice(0, -1), prop: `${place.at(-1)}` }
    : { ...step, path: place };
}

/** Rebases an instruction on an insertion, deletion or move in a list on its path. */
export function rebaseOnListChange(target: EditInstruction, reason: ListChange, isLater: boolean): EditInstruction[] {
  if (!isElementInstruction(target)) return [target];
  // Insertions, deletions and moves change lists themselves, so `isLater` matters for them. An
  // update just follows its item and is dropped with it.
  if (target.t !== SheetOp.UpdateElement) return rebaseListChange(target, reason, isLater) ?? [];
  const place = rebaseItemPath(targetPathOf(target), reason);
  return place ? [withTargetPath(target, place)] : [];
}
