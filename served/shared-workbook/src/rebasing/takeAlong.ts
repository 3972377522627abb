import { type EditInstruction, SheetOp, type UpdateCells } from "@zorvy/instructions";
import type { CellShift } from "@zorvy/ranges";
import { changesBetween } from "./changesBetween.ts";
import { type Cutting, elementOverCut, isCutting } from "./cutCells.ts";
import { withPlaceOf } from "./followedFields.ts";
import { overShift } from "./overCells.ts";
import { type ElementInstruction, isElementInstruction, placeOf } from "./overElements.ts";
import { elementOverSorting, isSorting, type Sorting } from "./overSorting.ts";
import { rebaseFormulas } from "./rebaseFormulas.ts";

interface TakenAlong {
  /** The other user's instruction as it would have been behind the own one. */
  readonly reason: EditInstruction;
  /** What makes its element follow, since the own instruction has only moved cells. */
  readonly updates: readonly EditInstruction[];
}

/** What moves cells, or lets formulas follow cells that come back. */
type Moving = (EditInstruction & CellShift) | Sorting | Cutting | Returning;
type Returning = UpdateCells & Required<Pick<UpdateCells, "cutBack">>;

export function takesAlong(step: EditInstruction): step is Moving {
  if (step.t !== SheetOp.UpdateCells) return step.t === SheetOp.InsertCells || step.t === SheetOp.DeleteCells;
  return isSorting(step) || isCutting(step) || !!step.cutBack;
}

/**
 * A shift or a cut takes along what another user has put on the cells, or has made refer to them, and a sorting what is said of its
 * rows.
 * Nothing if its place is going to be gone.
 */
export function takeAlong(own: Moving, reason: ElementInstruction, names: readonly string[]): TakenAlong | undefined {
  if (reason.path[2] === "sheetViews") return { reason, updates: [] };
  const [moved] = behindMoving(own, reason, names);
  if (!moved || !isElementInstruction(moved)) return undefined;
  const followed = updatesBetween(reason, moved);
  const updates = isSorting(own) ? followed.map((step) => withPlaceOf(step, "row")) : followed;
  return { reason: updates.length ? moved : reason, updates };
}

function behindMoving(own: Moving, reason: ElementInstruction, names: readonly string[]): readonly EditInstruction[] {
  if (isSorting(own)) return [elementOverSorting(reason, own)];
  const followed = rebaseFormulas(reason, own, names) as ElementInstruction;
  if (own.t !== SheetOp.UpdateCells) return overShift(followed, own, true) ?? [];
  return [isCutting(own) ? elementOverCut(followed, own.taken.moves) : followed];
}

/** What makes an element that is there already follow as the instruction has that puts it there. */
export function updatesBetween(old: ElementInstruction, next: ElementInstruction): EditInstruction[] {
  const [path, newPath] = [placeOf(old), placeOf(next)];
  const updates = changesBetween(contentOf(old), contentOf(next), newPath);
  return path[1] === newPath[1] ? updates : [{ t: SheetOp.MoveElement, path, newPath }, ...updates];
}

function contentOf(step: ElementInstruction): unknown {
  return step.t === SheetOp.InsertElement ? step.content : step.t === SheetOp.UpdateElement ? step.v : undefined;
}
