import type { LineOffsets } from "@zorvy/grid";

/** The line before whose edge a place of the sheet lies nearest. In the header that is the first one. */
export function nearestEdge(offsets: LineOffsets, place: number): number {
  const line = offsets.indexAt(place);
  return line < 0 ? 0 : line + (place > offsets.at(line) + offsets.sizeOf(line) / 2 ? 1 : 0);
}
