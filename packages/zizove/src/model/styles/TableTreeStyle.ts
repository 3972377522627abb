import { nodeField } from "../../common/fields.ts";
import { registerNodeType } from "../../common/nodeTypes.ts";
import type { StyleGroup } from "./InheritStyles.ts";
import type { InheritedGroup, StyleLayer } from "./StyleLayer.ts";
import { TableInlineNodeStyles } from "./TableInlineNodeStyles.ts";
import { TreeOwnStyle } from "./TreeOwnStyle.ts";

/**
 * The formatting of a table, including inherited formatting. For rows and cells, the mask contains the parts of the
 * table that they belong to.
 */
@registerNodeType
export class TableTreeStyle extends TreeOwnStyle<TableInlineNodeStyles> {
  static override _typeName: string | undefined = "TableTreeStyle";

  @nodeField(() => TableInlineNodeStyles, { madeOnUse: true, destroysReplaced: true })
  override accessor ownStyles!: TableInlineNodeStyles;

  protected override findValue(group: StyleGroup, path: string, mask?: number): any {
    // Rows and cells don't inherit formatting from a table around this one.
    return group === "rPr" || group === "pPr"
      ? super.findValue(group, path, mask)
      : (this.ownStyles.lookUp(group, path, mask) ?? this.defaultTableStyleClass?.lookUp(group, path, mask));
  }

  override layer(group: InheritedGroup, mask = 0): StyleLayer | undefined {
    const { ownStyles } = this;
    const layer = super.layer(group)?.with(this.defaultTableStyleClass, mask);
    return layer?.with(ownStyles.tableStyleClass, mask & ownStyles.tblLook);
  }
}
