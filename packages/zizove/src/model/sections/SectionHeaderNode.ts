import { nodeField } from "../../common/fields.ts";
import { SectionHeaderIdentity } from "../../common/identities.ts";
import { PartRootNode } from "../localRoots/PartRootNode.ts";
import { TreeBaseStyle } from "../styles/TreeBaseStyle.ts";

/** What stands at the top of the pages of one or more sections. */
@SectionHeaderIdentity.identifyAndRegister
export class SectionHeaderNode extends PartRootNode {
  @nodeField(() => TreeBaseStyle, { keepsNode: true, madeOnUse: true }) accessor styles!: TreeBaseStyle;
}
