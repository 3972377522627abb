import { peekOwnStyles } from "../styles/peekOwnStyles.ts";
import type { TableRowNode } from "./TableRowNode.ts";

/** The column of the table's grid where a row begins. */
export function firstColumnOf(row: TableRowNode): number {
  return peekOwnStyles(row)?.trPr?.gridBefore ?? 0;
}
