import { type CursorLike, Ordering, type Range } from "@zorvy/zizove";
import { before, characterAfter } from "../../positions/positions.ts";
import { comparePlaces } from "../../positions/rangeBetween.ts";

/** Whether a position is in a range or at its edge, so that moving the range there has no effect. */
export function touches({ from, to, isCellRange }: Range, place: CursorLike): boolean {
  if (from.node.closestRoot !== place.node.closestRoot) return false;
  const placeOf = (cursor: CursorLike) => characterAfter(cursor).from;
  const start = isCellRange ? before(from.node) : placeOf(from);
  const end = isCellRange ? before(to.node.tail!) : placeOf(to);
  return comparePlaces(start, placeOf(place)) !== Ordering.GT && comparePlaces(placeOf(place), end) !== Ordering.GT;
}
