import { ParagraphIdentity, TableCellIdentity, UnsupportedRunChildIdentity } from "../common/identities.ts";
import type { ModelTreeNode } from "../common/ModelTreeNode.ts";
import { isDisplayedUnsupportedNode } from "../model/inline/isDisplayedUnsupportedNode.ts";
import { isTextNodeBase } from "../model/inline/TextNodeBase.ts";
import type { TableCellNode } from "../model/tables/TableCellNode.ts";

/** Whether the caret can be at this node: a visible cell, or a node that takes up space in a line. */
export function canHoldCursor(node: ModelTreeNode): boolean {
  if (TableCellIdentity.is(node)) return !isCoveredCell(node);
  const paragraph = node.effectiveParent;
  if (!ParagraphIdentity.is(paragraph)) return false;
  if (node.length === 0)
    return isDisplayedUnsupportedNode(node) && !(UnsupportedRunChildIdentity.is(node) && node.renderStyle.vanish);
  return node === paragraph.effectiveTail || !(isTextNodeBase(node) && node.vanish);
}

/** Whether the node is a cell that is merged into another one. */
export function isCoveredCell(node: ModelTreeNode): boolean {
  return TableCellIdentity.is(node) && ((node as TableCellNode).rowSpan === 0 || (node as TableCellNode).colSpan === 0);
}
