import type { ModelTreeNode } from "../../common/ModelTreeNode.ts";
import { FigureNode } from "../figures/FigureNode.ts";
import { NotesNode } from "../notes/NotesNode.ts";

/** Whether a node is in a note or a text box. These are read-only, because saving would lose changes in them. */
export function isInReadOnlyText(node: ModelTreeNode): boolean {
  return node.hasLocalRoot && (FigureNode.is(node.localRoot) || NotesNode.is(node.localRoot));
}
