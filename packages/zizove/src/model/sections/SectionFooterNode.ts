import { nodeField } from "../../common/fields.ts";
import { SectionFooterIdentity } from "../../common/identities.ts";
import { findNodeType } from "../../common/nodeTypes.ts";
import { PartRootNode } from "../localRoots/PartRootNode.ts";

/** What stands at the bottom of the pages of one or more sections. */
@SectionFooterIdentity.identifyAndRegister
export class SectionFooterNode extends PartRootNode {
  @nodeField(() => findNodeType("TreeBaseStyle"), { keepsNode: true, madeOnUse: true }) accessor styles: any;
}
