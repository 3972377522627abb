import { nodeField } from "../../common/fields.ts";
import { registerNodeType } from "../../common/nodeTypes.ts";
import type { TableWidthProp } from "../properties/TableWidthProp.ts";
import type { StyleGroup } from "./InheritStyles.ts";
import type { InheritedGroup, StyleLayer } from "./StyleLayer.ts";
import { TableRowStyles } from "./TableRowStyles.ts";
import { TreeOwnStyle } from "./TreeOwnStyle.ts";

/** The formatting of a table row, including inherited formatting. */
@registerNodeType
export class TableRowTreeStyle extends TreeOwnStyle<TableRowStyles> {
  static override _typeName: string | undefined = "TableRowTreeStyle";

  @nodeField(() => TableRowStyles, { madeOnUse: true, destroysReplaced: true })
  override accessor ownStyles!: TableRowStyles;

  /** The parts of the table style that apply to the row as it is displayed: see `TableStyleMask`. */
  get displayCnfStyle(): number {
    return (this.base as { effectiveCnfStyle?: number } | undefined)?.effectiveCnfStyle ?? 0;
  }

  get tableCellSpacing(): TableWidthProp | undefined {
    return (
      this.getTableRowStyle("tblCellSpacing") ??
      this.parentStyles?.getTableStyle("tblCellSpacing", this.displayCnfStyle)
    );
  }

  protected override findValue(group: StyleGroup, path: string, mask?: number): any {
    if (group === "rPr" || group === "pPr") return super.findValue(group, path, mask);
    if (group !== "trPr") return this.parentStyles?.lookUp(group, path, (mask ?? 0) | this.displayCnfStyle);
    const place = mask ?? this.displayCnfStyle;
    return this.ownStyles.lookUp(group, path, place) ?? this.parentStyles?.lookUp(group, path, place);
  }

  override layer(group: InheritedGroup, mask = 0): StyleLayer | undefined {
    return super.layer(group, mask | this.displayCnfStyle);
  }
}
