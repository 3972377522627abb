import { nodeField } from "../../common/fields.ts";
import { SectionHeaderIdentity } from "../../common/identities.ts";
import { findNodeType } from "../../common/nodeTypes.ts";
import { PartRootNode } from "../localRoots/PartRootNode.ts";

/** What stands at the top of the pages of one or more sections. */
@SectionHeaderIdentity.identifyAndRegister
export class SectionHeaderNode extends PartRootNode {
  @nodeField(() => findNodeType("TreeBaseStyle"), { keepsNode: true, madeOnUse: true }) accessor styles: any;
}
