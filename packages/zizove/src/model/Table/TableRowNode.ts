import { nodeField } from "../../common/fields.ts";
import { TableRowIdentity } from "../../common/identities.ts";
import { ModelTreeNode } from "../../common/ModelTreeNode.ts";
import { findNodeType } from "../../common/nodeTypes.ts";
import type { TableNode } from "./TableNode.ts";

/** A row of a table. Its children are its cells. */
@TableRowIdentity.identifyAndRegister
export class TableRowNode extends ModelTreeNode {
  /** The row's own properties, and the lookup of those that it inherits. */
  @nodeField(() => findNodeType("TableRowTreeStyle"), { keepsNode: true, madeOnUse: true }) accessor styles: any;

  override get length(): number {
    return 0;
  }

  get table(): TableNode | undefined {
    return this.parent as TableNode | undefined;
  }
}
