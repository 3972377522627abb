import { OMathParaIdentity, UnsupportedRunChildIdentity, UnsupportedTreeIdentity } from "../../common/identities.ts";
import type { ModelTreeNode } from "../../common/ModelTreeNode.ts";
import type { Snapshot } from "../../common/SnapshotOptions.ts";
import { InlineDrawingNode } from "../drawings/InlineDrawingNode.ts";
import { readNoteReference } from "../notes/noteReferences.ts";

export function isEquation({ __type }: Snapshot): boolean {
  return __type === "m:CT_OMath" || __type === "m:CT_OMathPara";
}

/**
 * Whether an unsupported node takes up space in its line unless it is hidden: an equation, the reference of a note, or
 * an inline shape.
 */
export function isDisplayedUnsupportedNode(node: ModelTreeNode): boolean {
  if (OMathParaIdentity.is(node)) return true;
  if (!UnsupportedRunChildIdentity.is(node)) return UnsupportedTreeIdentity.is(node) && isEquation(node.unsupported);
  return InlineDrawingNode.is(node.figure?.drawing) || readNoteReference(node)?.hasCustomMark === false;
}
