import type { Span } from "@zorvy/ranges";
import type { LineOffsets } from "../geometry/LineOffsets.ts";

/** The marker of consecutive hidden rows or columns. */
export interface HiddenMarker {
  readonly startIndex: number;
  readonly endIndex: number;
  /** "filter" if a filter hides all of them, and "composition" if it hides some. */
  readonly type: "base" | "filter" | "composition";
  /** The offset of the hidden rows or columns on the sheet. */
  readonly pos: number;
}

/**
 * Returns the markers of hidden rows or columns next to `first` to `last`. `filtered` contains the filtered-out spans,
 * in order.
 */
export function hiddenMarkers(offsets: LineOffsets, [first, last]: Span, filtered: readonly Span[]): HiddenMarker[] {
  return offsets.hiddenSpans(Math.max(first - 1, 0), Math.min(last + 1, offsets.count - 1)).map(([start, end]) => {
    let count = 0;
    for (const [from, to] of filtered) count += Math.max(Math.min(to, end) - Math.max(from, start) + 1, 0);
    const type = count === 0 ? "base" : count === end - start + 1 ? "filter" : "composition";
    return { startIndex: start, endIndex: end, type, pos: offsets.at(start) };
  });
}
