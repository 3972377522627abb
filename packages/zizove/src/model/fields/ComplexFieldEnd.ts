/*
 * Lets backward traversal pass an atomic field as a unit: from the end marker it goes straight to
 * the start marker, skipping the result between them.
 */
import { AnchorEndNode } from "../../common/AnchorNode.ts";
import { ComplexFieldEndIdentity } from "../../common/identities.ts";
import type { ModelTreeNode } from "../../common/ModelTreeNode.ts";
import type { FieldLockNode } from "./FieldLockNode.ts";

/** The end marker of a field. */
@ComplexFieldEndIdentity.identifyAndRegister
export class ComplexFieldEnd extends AnchorEndNode {
  override get inlinePrevSibling(): ModelTreeNode | undefined {
    const start = this.start as FieldLockNode | undefined;
    return start?.isAtomic ? start : this.prevSibling;
  }
}
