import { field, nodeField } from "../../common/fields.ts";
import { TableCellIdentity } from "../../common/identities.ts";
import { ModelTreeNode } from "../../common/ModelTreeNode.ts";
import { findNodeType } from "../../common/nodeTypes.ts";
import type { TableNode } from "./TableNode.ts";
import type { TableRowNode } from "./TableRowNode.ts";

/** A cell of a table, with paragraphs and other tables in it. */
@TableCellIdentity.identifyAndRegister
export class TableCellNode extends ModelTreeNode {
  /** The cell's own properties, and the lookup of those that it inherits. */
  @nodeField(() => findNodeType("TableCellTreeStyle"), { keepsNode: true, madeOnUse: true }) accessor styles: any;
  /** How many columns the cell covers; 0 when the cell to its left covers this one. */
  @field accessor colSpan = 1;
  /** How many rows the cell covers; 0 when the cell above covers this one. */
  @field accessor rowSpan = 1;

  override get length(): number {
    return 0;
  }

  get tableRow(): TableRowNode | undefined {
    return this.parent as TableRowNode | undefined;
  }
  get table(): TableNode | undefined {
    return this.tableRow?.table;
  }
}
