import { peekOwnStyles } from "../styles/peekOwnStyles.ts";
import { limitColumnGap } from "./columnLimits.ts";
import type { TableRowNode } from "./TableRowNode.ts";

/** Returns the grid column where a row starts after its revision, if it has one. */
export function firstGridColumnOf(row: TableRowNode): number {
  const { change, trPr } = peekOwnStyles(row) ?? {};
  return limitColumnGap((change ? change.result.trPr : trPr)?.gridBefore);
}

/** Returns the grid column where a row starts as it is displayed, which can be its original column. */
export function displayedFirstGridColumnOf(row: TableRowNode): number {
  return peekOwnStyles(row)?.change
    ? limitColumnGap(row.styles.ownStyles.displayed("trPr")?.gridBefore)
    : firstGridColumnOf(row);
}
