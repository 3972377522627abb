import { TreePictureIdentity } from "../../common/identities.ts";
import type { ModelTreeNode } from "../../common/ModelTreeNode.ts";
import { nodesBetween } from "../../common/walk.ts";
import { AnchorDrawingNode } from "./AnchorDrawingNode.ts";

/** Numbers the floating pictures of a document's body from 1 in the order in which they cover each other. */
export function normalizeAnchorRelativeHeight(document: ModelTreeNode): void {
  const drawings: AnchorDrawingNode[] = [];
  for (const node of nodesBetween(document.head!, document.tail!)) {
    if (TreePictureIdentity.is(node) && AnchorDrawingNode.is(node.drawing)) drawings.push(node.drawing);
  }
  drawings.sort((a, b) => (a.relativeHeight ?? 0) - (b.relativeHeight ?? 0));
  for (const [index, drawing] of drawings.entries()) drawing.relativeHeight = index + 1;
}
