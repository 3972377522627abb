import { type EditInstruction, isWithin, SheetOp } from "@zorvy/instructions";
import type { ModelPath } from "@zorvy/workbook";
import { isElementInstruction, placeOf } from "./overElements.ts";
import { isSorting } from "./overSorting.ts";

/**
 * Puts each shift or sorting of cells in front of what says where elements are after it. An edit says that first, which comes to the same, but
 * behind another user's edit such places can only be found once the cells have moved.
 */
export function shiftsFirst<Step extends EditInstruction>(steps: readonly Step[]): readonly Step[] {
  const ordered: Step[] = [];
  for (const step of steps) {
    const isShift = step.t === SheetOp.InsertCells || step.t === SheetOp.DeleteCells || isSorting(step);
    const { formulas, places } = isShift ? takeFollowing(ordered) : { formulas: [], places: [] };
    ordered.push(...formulas, step, ...places);
  }
  return ordered;
}

/** Takes from the end what lets formulas of cells follow a shift, which go along with that, and what says where elements are after it. */
function takeFollowing<Step extends EditInstruction>(steps: Step[]): Record<"formulas" | "places", Step[]> {
  const [formulas, places]: [Step[], Step[]] = [[], []];
  const placed = new Set<string>();
  for (let step = steps.at(-1); step; step = steps.at(-1)) {
    const place = isElementInstruction(step) ? placeOf(step) : undefined;
    // Where several shifts follow, the same may have been placed for each of them, with all that is inside.
    const next = places.findIndex((other) => isSamePlace(step!, other));
    const isPassed = next >= 0;
    if (isPassed) places.splice(0, next, ...places.slice(0, next).filter((other) => !isInside(other, place!)));
    const staysBefore = place ? placed.has(place.join()) : !movesFormulas(step);
    if (staysBefore && !isPassed) break;
    steps.pop();
    if (isPassed) continue;
    (place ? places : formulas).unshift(step);
    for (const [at] of place?.entries() ?? []) placed.add(place!.slice(0, at + 1).join());
  }
  // What is removed has no place to be found.
  while (places[0]?.t === SheetOp.DeleteElement) steps.push(places.shift()!);
  return { formulas, places };
}

function movesFormulas(step: EditInstruction): boolean {
  return step.t === SheetOp.UpdateCells && !!step.sideEffect && !!step.sparse;
}

function isInside(step: EditInstruction, place: ModelPath): boolean {
  return isElementInstruction(step) && isWithin(placeOf(step), place);
}

function isSamePlace(one: EditInstruction, other: EditInstruction): boolean {
  return one.t === SheetOp.UpdateElement && other.t === one.t && placeOf(one).join() === placeOf(other).join();
}
