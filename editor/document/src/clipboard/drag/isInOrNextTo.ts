import { type CursorLike, Ordering, type Range } from "@zorvy/zizove";
import { characterAfter, cursorBefore } from "../../positions/positions.ts";
import { compareCursors } from "../../positions/rangeBetween.ts";

/** Whether a position is in a range or at its edge, so that moving the range there has no effect. */
export function isInOrNextTo({ from, to, isCellRange }: Range, position: CursorLike): boolean {
  if (from.node.closestRoot !== position.node.closestRoot) return false;
  const placeOf = (cursor: CursorLike) => characterAfter(cursor).from;
  const start = isCellRange ? cursorBefore(from.node) : placeOf(from);
  const end = isCellRange ? cursorBefore(to.node.tail!) : placeOf(to);
  return (
    compareCursors(start, placeOf(position)) !== Ordering.GT && compareCursors(placeOf(position), end) !== Ordering.GT
  );
}
