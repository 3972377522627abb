import { nodeField } from "../../common/fields.ts";
import { UnsupportedRunChildIdentity } from "../../common/identities.ts";
import { RunTreeStyle } from "../styles/RunTreeStyle.ts";
import { UnsupportedTreeNode } from "./UnsupportedTreeNode.ts";

/** A part of a run that the program doesn't understand, with the run's formatting. */
@UnsupportedRunChildIdentity.identifyAndRegister
export class UnsupportedRunChild extends UnsupportedTreeNode {
  @nodeField(() => RunTreeStyle, { keepsNode: true, madeOnUse: true }) accessor styles!: RunTreeStyle;
}
