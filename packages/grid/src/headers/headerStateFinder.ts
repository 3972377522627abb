import type { Range } from "@zorvy/ranges";

export type RowsOrColumns = "rows" | "columns";

/** Whether a row or column is selected completely, or only some of its cells. */
export type HeaderState = "selected" | "active" | undefined;

/** Returns a function that tells how the selected ranges meet a row or column. */
export function headerStateFinder(selections: readonly Range[], kind: RowsOrColumns): (line: number) => HeaderState {
  const [start, end, otherStart] = kind === "rows" ? ([0, 2, 1] as const) : ([1, 3, 0] as const);
  return (line) => {
    let state: HeaderState;
    for (const range of selections) {
      if (range[start] >= 0 && (line < range[start] || line > range[end])) continue;
      // The range has whole rows or columns of this kind.
      if (range[otherStart] < 0) return "selected";
      state = "active";
    }
    return state;
  };
}
