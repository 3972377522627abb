import { nodeField } from "../../common/fields.ts";
import { UnsupportedRunChildIdentity } from "../../common/identities.ts";
import { findNodeType } from "../../common/nodeTypes.ts";
import { UnsupportedTreeNode } from "./UnsupportedTreeNode.ts";

/** A part of a run that the program doesn't understand, with the run's formatting. */
@UnsupportedRunChildIdentity.identifyAndRegister
export class UnsupportedRunChild extends UnsupportedTreeNode {
  @nodeField(() => findNodeType("RunTreeStyle"), { keepsNode: true, madeOnUse: true }) accessor styles: any;
}
