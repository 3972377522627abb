import type { TypedElement } from "@zorvy/xsd-types";
import { ParagraphIdentity, TableCellIdentity, TableRowIdentity } from "../../common/identities.ts";
import type { ModelTreeNode } from "../../common/ModelTreeNode.ts";
import type { ImportContext } from "../../transforms/contexts/ImportContext.ts";
import type { TableContainer } from "./TableContainer.ts";

/**
 * Reads a marker between rows or cells, such as the end of a bookmark. Moves it into the following text, which is
 * equivalent, because tables can only contain rows, and rows only cells.
 */
export function readMarkerBetweenCells(element: TypedElement, container: TableContainer, context: ImportContext): void {
  let following = container.firstChild;
  while (following && !ParagraphIdentity.is(following)) following = following.firstChild;
  context.readInlines([element], following ?? container);
}

/** Moves markers at the end of a table or row to the end of the text before them. */
export function moveMarkersIntoText(container: TableContainer): void {
  const marks: ModelTreeNode[] = [];
  let last = container.lastChild;
  for (; last && !isRowOrCell(last); last = last.prevSibling) marks.push(last);
  while (last && !ParagraphIdentity.is(last)) last = last.lastChild;
  if (last) for (const mark of marks.reverse()) mark.appendTo(last);
}

function isRowOrCell(node: ModelTreeNode): boolean {
  return TableRowIdentity.is(node) || TableCellIdentity.is(node);
}
