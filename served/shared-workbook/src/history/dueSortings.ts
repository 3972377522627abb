import { type EditInstruction, SheetOp, type ShiftCells } from "@zorvy/instructions";
import { ShiftAxis, spanOf } from "@zorvy/ranges";
import { asAnew, isSorting, type Sorting } from "../rebasing/overSorting.ts";
import { placesOf } from "../rebasing/shiftOverShift.ts";
import type { KeptInstruction } from "./namedItems.ts";

type Bundle = readonly EditInstruction[];

/** Whether a sorting was due to steps that bring rows back. Whoever sorts these once more withholds another one, which says it all. */
export function isDueSorting(step: EditInstruction): boolean {
  return "isDue" in step;
}

/**
 * What other users have withheld for the time when rows are `back` whose neighbours they have sorted. The steps may bring them back to other
 * places, from which they go to the same ones.
 */
export function asDue(step: KeptInstruction, back: Bundle, steps: Bundle): KeptInstruction {
  if (!isSorting(step)) return step;
  const [expected, present] = [back, steps].map((bundle) => rowsBackIn(step, bundle)) as [number[], number[]];
  const isElsewhere = expected.length === present.length && expected.some((row, at) => row !== present[at]);
  return { ...(isElsewhere ? sortedFrom(step, expected, present) : step), isDue: true } as KeptInstruction;
}

/** The rows of a sorting that a bundle inserts. */
function rowsBackIn({ path }: Sorting, bundle: Bundle): number[] {
  const insertions = bundle.filter(
    (step): step is ShiftCells<typeof SheetOp.InsertCells> =>
      step.t === SheetOp.InsertCells && step.md === ShiftAxis.Y && step.path[0] === path[0],
  );
  const ranges = placesOf(insertions);
  return linesOf(path).filter((row) => ranges.some(([top, , bottom]) => row >= top && row <= bottom));
}

/** The same sorting for rows of which some are in other places. */
function sortedFrom(sorting: Sorting, expected: readonly number[], present: readonly number[]): Sorting {
  const rows = linesOf(sorting.path);
  const [old, next] = [expected, present].map((back) => [...back, ...rows.filter((row) => !back.includes(row))]);
  const places = new Map(sorting.movedRows);
  return asAnew({ ...sorting, movedRows: old!.map((row, at) => [next![at]!, places.get(row) ?? row]) });
}

function linesOf(path: Sorting["path"]): number[] {
  const [first, last] = spanOf(path, ShiftAxis.Y);
  return Array.from({ length: last - first + 1 }, (_, at) => first + at);
}
