import type { TypedElement } from "@zorvy/xsd-types";
import { ParagraphIdentity, TableCellIdentity, TableRowIdentity } from "../../common/identities.ts";
import type { ModelTreeNode } from "../../common/ModelTreeNode.ts";
import type { ImportContext } from "../../transforms/contexts/ImportContext.ts";
import type { TableContainer } from "./TableContainer.ts";

/**
 * Reads the end of a bookmark or the like between rows or cells. It moves into the text that follows, which means the
 * same: a table has nothing but rows, and a row nothing but cells.
 */
export function readMark(element: TypedElement, container: TableContainer, context: ImportContext): void {
  let following = container.firstChild;
  while (following && !ParagraphIdentity.is(following)) following = following.firstChild;
  context.readInlines([element], following ?? container);
}

/** Brings marks that nothing follows to the end of the text before them. */
export function moveMarksIntoText(container: TableContainer): void {
  const marks: ModelTreeNode[] = [];
  let last = container.lastChild;
  for (; last && !isRowOrCell(last); last = last.prevSibling) marks.push(last);
  while (last && !ParagraphIdentity.is(last)) last = last.lastChild;
  if (last) for (const mark of marks.reverse()) mark.appendTo(last);
}

function isRowOrCell(node: ModelTreeNode): boolean {
  return TableRowIdentity.is(node) || TableCellIdentity.is(node);
}
