import type { Span } from "@zorvy/ranges";
import type { LineOffsets } from "../geometry/LineOffsets.ts";

/** Where rows or columns are hidden that follow each other. */
export interface HiddenMarker {
  readonly startIndex: number;
  readonly endIndex: number;
  /** "filter" where a filter hides them all, and "composition" where it hides some. */
  readonly type: "base" | "filter" | "composition";
  /** The place of the boundary on the sheet. */
  readonly pos: number;
}

/** The hidden runs at which one of these lines can be seen. `filtered` are the runs that filters hide, in order. */
export function hiddenMarkers(offsets: LineOffsets, [first, last]: Span, filtered: readonly Span[]): HiddenMarker[] {
  return offsets.hiddenRuns(Math.max(first - 1, 0), Math.min(last + 1, offsets.count - 1)).map(([start, end]) => {
    let count = 0;
    for (const [from, to] of filtered) count += Math.max(Math.min(to, end) - Math.max(from, start) + 1, 0);
    const type = count === 0 ? "base" : count === end - start + 1 ? "filter" : "composition";
    return { startIndex: start, endIndex: end, type, pos: offsets.at(start) };
  });
}
