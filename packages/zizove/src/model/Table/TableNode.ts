import { field, nodeField } from "../../common/fields.ts";
import { TableIdentity } from "../../common/identities.ts";
import { ModelTreeNode } from "../../common/ModelTreeNode.ts";
import { findNodeType } from "../../common/nodeTypes.ts";

/** A table. Its children are its rows, and every row has one cell for each column that it covers. */
@TableIdentity.identifyAndRegister
export class TableNode extends ModelTreeNode {
  /** The table's own properties, and the lookup of those that it inherits. */
  @nodeField(() => findNodeType("TableTreeStyle"), { keepsNode: true, madeOnUse: true }) accessor styles: any;
  /** The widths of the columns in pixels. */
  @field accessor grid: readonly number[] | undefined;
  /** The widths before a tracked change of them. */
  @field accessor orignialGrid: readonly number[] | undefined;

  override get length(): number {
    return 0;
  }
}
