import type { ModelTreeNode } from "../../common/ModelTreeNode.ts";
import { FigureNode } from "../figures/FigureNode.ts";
import { NotesNode } from "../notes/NotesNode.ts";

/** Whether a node stands in a note or a text box. These are only shown: a save would lose any change of them. */
export function isReadOnlyStory(node: ModelTreeNode): boolean {
  return node.hasLocalRoot && (FigureNode.is(node.localRoot) || NotesNode.is(node.localRoot));
}
