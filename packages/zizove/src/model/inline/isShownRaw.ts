import { OMathParaIdentity, UnsupportedRunChildIdentity, UnsupportedTreeIdentity } from "../../common/identities.ts";
import type { ModelTreeNode } from "../../common/ModelTreeNode.ts";
import type { Snapshot } from "../../common/SnapshotOptions.ts";
import { InlineDrawingNode } from "../drawings/InlineDrawingNode.ts";
import { readNoteReference } from "../notes/noteReferences.ts";

/** Whether an element that is kept raw is an equation. */
export function isEquation({ __type }: Snapshot): boolean {
  return __type === "m:CT_OMath" || __type === "m:CT_OMathPara";
}

/**
 * Whether a node that is kept raw takes room in its line, unless it is hidden: an equation, the mark of a note, a shape
 * among the letters.
 */
export function isShownRaw(node: ModelTreeNode): boolean {
  if (OMathParaIdentity.is(node)) return true;
  if (!UnsupportedRunChildIdentity.is(node)) return UnsupportedTreeIdentity.is(node) && isEquation(node.unsupported);
  return InlineDrawingNode.is(node.figure?.drawing) || readNoteReference(node)?.hasCustomMark === false;
}
