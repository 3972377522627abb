import type { LineOffsets } from "@zorvy/grid";

/** Returns the row or column before which the nearest edge is, or 0 in the header. */
export function nearestLineEdge(offsets: LineOffsets, place: number): number {
  const line = offsets.indexAt(place);
  return line < 0 ? 0 : line + (place > offsets.at(line) + offsets.sizeOf(line) / 2 ? 1 : 0);
}
