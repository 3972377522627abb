import type { Range } from "@zorvy/ranges";

/** Rows or columns, as a range counts them. */
export type LineKind = "rows" | "columns";

/** How much of a row or column is selected: all of it, or only cells in it. */
export type LineState = "selected" | "active" | undefined;

/** Tells for the rows or columns of a sheet what their headers show of the selected ranges. */
export function lineStates(selections: readonly Range[], kind: LineKind): (line: number) => LineState {
  const [start, end, otherStart] = kind === "rows" ? ([0, 2, 1] as const) : ([1, 3, 0] as const);
  return (line) => {
    let state: LineState;
    for (const range of selections) {
      if (range[start] >= 0 && (line < range[start] || line > range[end])) continue;
      // Whole lines across this one select a cell of it.
      if (range[otherStart] < 0) return "selected";
      state = "active";
    }
    return state;
  };
}
