import { peekOwnStyles } from "../styles/peekOwnStyles.ts";
import { soundGap } from "./soundColumns.ts";
import type { TableRowNode } from "./TableRowNode.ts";

/** Returns the grid column where a row starts after its revision, if it has one. */
export function firstColumnOf(row: TableRowNode): number {
  const { change, trPr } = peekOwnStyles(row) ?? {};
  return soundGap((change ? change.result.trPr : trPr)?.gridBefore);
}

/** Returns the grid column where a row starts as it is displayed, which can be its original column. */
export function displayedFirstColumnOf(row: TableRowNode): number {
  return peekOwnStyles(row)?.change ? soundGap(row.styles.ownStyles.displayed("trPr")?.gridBefore) : firstColumnOf(row);
}
