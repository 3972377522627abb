import { peekOwnStyles } from "../styles/peekOwnStyles.ts";
import { soundGap } from "./soundColumns.ts";
import type { TableRowNode } from "./TableRowNode.ts";

/** The column of the table's grid where a row begins, once a tracked change of that is applied. */
export function firstColumnOf(row: TableRowNode): number {
  const { change, trPr } = peekOwnStyles(row) ?? {};
  return soundGap((change ? change.result.trPr : trPr)?.gridBefore);
}

/** The column where a row begins as the reader sees it, who may be shown the document as it was before. */
export function displayedFirstColumnOf(row: TableRowNode): number {
  return peekOwnStyles(row)?.change ? soundGap(row.styles.ownStyles.displayed("trPr")?.gridBefore) : firstColumnOf(row);
}
