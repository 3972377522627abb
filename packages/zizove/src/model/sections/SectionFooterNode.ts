/*
 * Defines the root of a footer's content, registered through its identity, with a `styles` node
 * that is declared as made on use instead of being initialized here.
 */
import { nodeField } from "../../common/fields.ts";
import { SectionFooterIdentity } from "../../common/identities.ts";
import { PartRootNode } from "../localRoots/PartRootNode.ts";
import { TreeBaseStyle } from "../styles/TreeBaseStyle.ts";

/** A footer, which can be used by several sections. */
@SectionFooterIdentity.identifyAndRegister
export class SectionFooterNode extends PartRootNode {
  @nodeField(() => TreeBaseStyle, { keepsNode: true, madeOnUse: true }) accessor styles!: TreeBaseStyle;
}
