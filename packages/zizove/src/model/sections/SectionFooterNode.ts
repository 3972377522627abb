import { nodeField } from "../../common/fields.ts";
import { SectionFooterIdentity } from "../../common/identities.ts";
import { PartRootNode } from "../localRoots/PartRootNode.ts";
import { TreeBaseStyle } from "../styles/TreeBaseStyle.ts";

/** What stands at the bottom of the pages of one or more sections. */
@SectionFooterIdentity.identifyAndRegister
export class SectionFooterNode extends PartRootNode {
  @nodeField(() => TreeBaseStyle, { keepsNode: true, madeOnUse: true }) accessor styles!: TreeBaseStyle;
}
