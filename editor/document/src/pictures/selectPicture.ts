/*
 * Selects a node through the ordinary editor selection, as a range made from it.
 */
import { type ModelTreeNode, Range } from "@zorvy/zizove";
import { editorSelection } from "../positions/EditorSelection.ts";

export function selectPicture(node: ModelTreeNode): void {
  editorSelection.select(Range.fromNode(node));
}
