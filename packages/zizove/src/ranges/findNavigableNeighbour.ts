import { ParagraphIdentity, TableCellIdentity, UnsupportedRunChildIdentity } from "../common/identities.ts";
import type { ModelTreeNode } from "../common/ModelTreeNode.ts";
import { isShownRaw } from "../model/inline/isShownRaw.ts";
import { isTextNodeBase } from "../model/inline/TextNodeBase.ts";
import type { TableCellNode } from "../model/tables/TableCellNode.ts";
import { type CursorLike, MapperCursor } from "./MapperCursor.ts";
import { backwardWalker, forwardWalker } from "./treeWalker.ts";

/**
 * A cursor on the nearest node that can hold one, in the same body, header or footer: at the beginning of one that follows,
 * or the end of one before. Nothing when the cursor's own node can hold it.
 */
export function findNavigableNeighbour(
  { node, direction }: CursorLike,
  preferred: "forward" | "backward" = "forward",
): MapperCursor | undefined {
  if (canHoldCursor(node)) return undefined;
  const test = (other: ModelTreeNode) =>
    TableCellIdentity.is(other) === TableCellIdentity.is(node) && canHoldCursor(other);
  const options = { checkForStopPropagate: (other: ModelTreeNode) => other === node || isCovered(other) };
  const forward = () => {
    const found = forwardWalker(node, test, options);
    return found && new MapperCursor(found, 0, direction);
  };
  const backward = () => {
    const found = backwardWalker(node, test, options);
    return found && new MapperCursor(found, found.size, direction);
  };
  return preferred === "forward" ? (forward() ?? backward()) : (backward() ?? forward());
}

/** Cells that show, and whatever takes a place in the lines of a paragraph. */
export function canHoldCursor(node: ModelTreeNode): boolean {
  if (TableCellIdentity.is(node)) return !isCovered(node);
  const paragraph = node.effectiveParent;
  if (!ParagraphIdentity.is(paragraph)) return false;
  if (node.length === 0) return isShownRaw(node) && !(UnsupportedRunChildIdentity.is(node) && node.renderStyle.vanish);
  return node === paragraph.effectiveTail || !(isTextNodeBase(node) && node.vanish);
}

/** A cell that is merged into another one. */
export function isCovered(node: ModelTreeNode): boolean {
  return TableCellIdentity.is(node) && ((node as TableCellNode).rowSpan === 0 || (node as TableCellNode).colSpan === 0);
}
