import type { CellShift } from "@zorvy/ranges";
import { isPlainObject } from "@zorvy/utils";
import type { ModelPath } from "@zorvy/workbook";
import type { EditInstruction } from "../instruction/EditInstruction.ts";
import { SheetOp } from "../instruction/SheetOp.ts";
import { type Cutting, elementOverCut, isCutting } from "./cutCells.ts";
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

/**
 * A shift or a cut takes along what another user has put on the cells, or has made refer to them, and a sorting what is said of its
 * rows.
 * Nothing if its place is going to be gone.
 */
export function takeAlong(
  own: (EditInstruction & CellShift) | Sorting | Cutting,
  reason: ElementInstruction,
  names: readonly string[],
) {
  if (reason.path[2] === "sheetViews") return { reason, updates: [] };
  const [moved] = isSorting(own)
    ? [elementOverSorting(reason, own)]
    : isCutting(own)
      ? [elementOverCut(rebaseFormulas(reason, own, names) as ElementInstruction, own.taken.moves)]
      : (overShift(rebaseFormulas(reason, own, names), own, true) ?? []);
  if (!moved || !isElementInstruction(moved)) return undefined;
  const updates = changesBetween(contentOf(reason), contentOf(moved), placeOf(reason));
  return { reason: updates.length ? moved : reason, updates } satisfies TakenAlong;
}

function contentOf(step: ElementInstruction): unknown {
  return step.t === SheetOp.InsertElement ? step.content : step.t === SheetOp.UpdateElement ? step.v : undefined;
}

/** Just the fields that have changed, as somebody else may change the others. */
function changesBetween(old: unknown, next: unknown, place: ModelPath): EditInstruction[] {
  if (old === next) return [];
  const isNode = isPlainObject(old) && isPlainObject(next);
  if (isNode || (Array.isArray(old) && Array.isArray(next) && next.every(isPlainObject))) {
    const [before, after] = [old, next] as Record<string, unknown>[];
    return Object.keys(after!).flatMap((name) =>
      changesBetween(before![name], after![name], [...place, isNode ? name : Number(name)]),
    );
  }
  return [{ t: SheetOp.UpdateElement, path: place.slice(0, -1), prop: `${place.at(-1)}`, v: next }];
}
