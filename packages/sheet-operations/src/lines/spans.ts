import type { Span } from "@zorvy/ranges";

/** Adds rows or columns after sorted spans, and joins them with the last one if they are adjacent. */
export function appendSpan(spans: Span[], first: number, last = first): void {
  const before = spans.at(-1);
  if (before && first <= before[1] + 1) spans[spans.length - 1] = [before[0], Math.max(last, before[1])];
  else spans.push([first, last]);
}

/** Returns the parts of a span that remain without others, which are sorted. */
export function subtractSpans([first, last]: Span, removed: readonly Span[]): Span[] {
  const spans: Span[] = [];
  let next = first;
  for (const [start, end] of removed) {
    if (start > next && next <= last) spans.push([next, Math.min(start - 1, last)]);
    next = Math.max(next, end + 1);
  }
  return next <= last ? [...spans, [next, last]] : spans;
}
