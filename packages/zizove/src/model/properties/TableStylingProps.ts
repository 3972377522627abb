import { BasedNode } from "../../common/BasedNode.ts";
import { field, holds, nodeField } from "../../common/fields.ts";
import { registerNodeType } from "../../common/nodeTypes.ts";
import { ShadingStyle } from "./ShadingStyle.ts";
import { TableBorders } from "./TableBorders.ts";
import { TableCellMargins } from "./TableCellMargins.ts";
import { TableNodeLook } from "./TableNodeLook.ts";
import { TableWidthProp } from "./TableWidthProp.ts";

/** How a table looks. What a record doesn't say comes from the table style. */
@registerNodeType
export class TableStylingProps extends BasedNode {
  static override _typeName: string | undefined = "TableStylingProps";

  /** The table style. */
  @field @holds("string") accessor styleId: string | undefined;
  /** How many rows make a stripe. */
  @field @holds("number") accessor tblStyleRowBandSize: number | undefined;
  /** How many columns make a stripe. */
  @field @holds("number") accessor tblStyleColBandSize: number | undefined;
  @field @holds("string") accessor jc: string | undefined;
  /** Whether columns keep their widths ("fixed") or follow their content ("autofit"). */
  @field @holds("string") accessor tblLayout: string | undefined;
  @field @holds("string") accessor tblCaption: string | undefined;
  @nodeField(() => TableWidthProp) accessor tblW: TableWidthProp | undefined;
  @nodeField(() => TableWidthProp) accessor tblCellSpacing: TableWidthProp | undefined;
  @nodeField(() => TableWidthProp) accessor tblInd: TableWidthProp | undefined;
  @nodeField(() => ShadingStyle) accessor shd: ShadingStyle | undefined;
  /** The margins of cells that have none of their own. */
  @nodeField(() => TableCellMargins) accessor tblCellMar: TableCellMargins | undefined;
  @nodeField(() => TableBorders) accessor tblBorders: TableBorders | undefined;
  /** Which parts of the table style apply. */
  @nodeField(() => TableNodeLook) accessor tblLook: TableNodeLook | undefined;
}
