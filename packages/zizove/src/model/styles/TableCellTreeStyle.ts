import { nodeField } from "../../common/fields.ts";
import { registerNodeType } from "../../common/nodeTypes.ts";
import type { BorderStyle } from "../properties/BorderStyle.ts";
import type { ShadingStyle } from "../properties/ShadingStyle.ts";
import type { TableWidthProp } from "../properties/TableWidthProp.ts";
import type { StyleGroup } from "./InheritStyles.ts";
import type { InheritedGroup, StyleLayer } from "./StyleLayer.ts";
import { TableCellStyles } from "./TableCellStyles.ts";
import { TreeOwnStyle } from "./TreeOwnStyle.ts";

type Side = "left" | "right" | "top" | "bottom" | "insideH" | "insideV";

/** The formatting of a table cell, including inherited formatting. */
@registerNodeType
export class TableCellTreeStyle extends TreeOwnStyle<TableCellStyles> {
  static override _typeName: string | undefined = "TableCellTreeStyle";

  @nodeField(() => TableCellStyles, { madeOnUse: true, destroysReplaced: true })
  override accessor ownStyles!: TableCellStyles;

  /** The parts of the table style that apply to the cell as it is displayed: see `TableStyleMask`. */
  get displayCnfStyle(): number {
    return (this.base as { effectiveCnfStyle?: number } | undefined)?.effectiveCnfStyle ?? 0;
  }

  getTableCellMargins(side: "start" | "top" | "end" | "bottom"): TableWidthProp | undefined {
    return (
      this.getTableCellStyle(`tcMar.${side}`) ??
      this.parentStyles?.getTableStyle(`tblCellMar.${side}`, this.displayCnfStyle)
    );
  }

  /** Returns the border that the cell or the table style sets for a side of the cell. */
  getTableCellBorders(side: Side | "tl2br" | "tr2bl", mask = this.displayCnfStyle): BorderStyle | undefined {
    return this.getTableCellStyle(`tcBorders.${side}`, mask);
  }

  /** Returns the border that the table has on a side or between its cells. */
  getTableBorders(side: Side, mask = this.displayCnfStyle): BorderStyle | undefined {
    return this.parentStyles?.getTableStyle(`tblBorders.${side}`, mask);
  }

  get tableCellShading(): ShadingStyle | undefined {
    return this.getTableCellStyle("shd");
  }

  protected override findValue(group: StyleGroup, path: string, mask?: number): any {
    if (group !== "tcPr") return super.findValue(group, path, mask);
    const place = mask ?? this.displayCnfStyle;
    return this.ownStyles.lookUp(group, path, place) ?? this.parentStyles?.lookUp(group, path, place);
  }

  override layer(group: InheritedGroup): StyleLayer | undefined {
    return super.layer(group, this.displayCnfStyle);
  }
}
