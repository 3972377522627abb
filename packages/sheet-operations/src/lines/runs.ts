/** Consecutive rows or columns, including both ends. */
export type Run = readonly [first: number, last: number];

/** Adds rows or columns after sorted spans, and joins them with the last one if they are adjacent. */
export function extendRuns(runs: Run[], first: number, last = first): void {
  const before = runs.at(-1);
  if (before && first <= before[1] + 1) runs[runs.length - 1] = [before[0], Math.max(last, before[1])];
  else runs.push([first, last]);
}

/** Returns the parts of a span that remain without others, which are sorted. */
export function runsWithout([first, last]: Run, removed: readonly Run[]): Run[] {
  const runs: Run[] = [];
  let next = first;
  for (const [start, end] of removed) {
    if (start > next && next <= last) runs.push([next, Math.min(start - 1, last)]);
    next = Math.max(next, end + 1);
  }
  return next <= last ? [...runs, [next, last]] : runs;
}
