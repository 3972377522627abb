/*
 * Defines the root of a header's content, registered through its identity, with a `styles` node
 * that is declared as made on use instead of being initialized here.
 */
import { nodeField } from "../../common/fields.ts";
import { SectionHeaderIdentity } from "../../common/identities.ts";
import { PartRootNode } from "../localRoots/PartRootNode.ts";
import { TreeBaseStyle } from "../styles/TreeBaseStyle.ts";

/** A header, which can be used by several sections. */
@SectionHeaderIdentity.identifyAndRegister
export class SectionHeaderNode extends PartRootNode {
  @nodeField(() => TreeBaseStyle, { keepsNode: true, madeOnUse: true }) accessor styles!: TreeBaseStyle;
}
