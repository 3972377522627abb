import { nodeField, reference } from "../../common/fields.ts";
import { registerNodeType } from "../../common/nodeTypes.ts";
import type { TableWidthProp } from "../properties/TableWidthProp.ts";
import type { StyleGroup } from "./InheritStyles.ts";
import { TableRowStyles } from "./TableRowStyles.ts";
import { TreeOwnStyle } from "./TreeOwnStyle.ts";

/** Answers what the formatting of a table row is. */
@registerNodeType
export class TableRowTreeStyle extends TreeOwnStyle<TableRowStyles> {
  static override _typeName: string | undefined = "TableRowTreeStyle";

  @nodeField(() => TableRowStyles, { madeOnUse: true, destroysReplaced: true })
  override accessor ownStyles!: TableRowStyles;

  /** Where the row stands in its table, as a `TableStyleMask`. The table keeps it up to date. */
  @reference accessor cnfStyle = 0;

  /** The same for the table as displayed, where tracked changes may hide rows. */
  get displayCnfStyle(): number {
    return (this.base as { effectiveCnfStyle?: number } | undefined)?.effectiveCnfStyle ?? this.cnfStyle;
  }

  get tableCellSpacing(): TableWidthProp | undefined {
    return (
      this.getTableRowStyle("tblCellSpacing") ??
      this.parentStyles?.getTableStyle("tblCellSpacing", this.displayCnfStyle)
    );
  }

  override lookUp(group: StyleGroup, path: string, mask?: number): any {
    if (group !== "trPr") return this.parentStyles?.lookUp(group, path, (mask ?? 0) | this.displayCnfStyle);
    const place = mask ?? this.displayCnfStyle;
    return this.ownStyles.lookUp(group, path, place) ?? this.parentStyles?.lookUp(group, path, place);
  }
}
