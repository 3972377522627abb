import type { EditInstruction } from "../instruction/EditInstruction.ts";
import { SheetOp } from "../instruction/SheetOp.ts";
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
    const before = isShift ? ordered.splice(startOfPlaces(ordered)) : [];
    ordered.push(...before.filter(movesFormulas), step, ...before.filter((other) => !movesFormulas(other)));
  }
  return ordered;
}

/** Whether a step lets formulas of cells follow a change. It comes before the shift, and they go along with that. */
function movesFormulas(step: EditInstruction): boolean {
  return step.t === SheetOp.UpdateCells && !!step.sideEffect && !!step.sparse;
}

/** Where the elements at the end begin of which each is placed once. What is placed again was where it says before the shift. */
function startOfPlaces(steps: readonly EditInstruction[]): number {
  const placed = new Set<string>();
  let start = steps.length;
  for (; start > 0; start--) {
    const step = steps[start - 1]!;
    if (movesFormulas(step)) continue;
    const place = isElementInstruction(step) ? placeOf(step) : undefined;
    if (!place || placed.has(place.join())) break;
    for (const [at] of place.entries()) placed.add(place.slice(0, at + 1).join());
  }
  // What is removed has no place to be found.
  while (steps[start]?.t === SheetOp.DeleteElement) start++;
  return start;
}
