import { type ModelTreeNode, Range } from "@zorvy/zizove";
import { editorSelection } from "../places/EditorSelection.ts";

/** Selects a picture or a shape, and nothing else. */
export function selectPicture(node: ModelTreeNode): void {
  editorSelection.select(Range.fromNode(node));
}
