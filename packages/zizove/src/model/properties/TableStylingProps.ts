import { BasedNode } from "../../common/BasedNode.ts";
import { field, hasType, nodeField } from "../../common/fields.ts";
import { registerNodeType } from "../../common/nodeTypes.ts";
import { ShadingStyle } from "./ShadingStyle.ts";
import { TableBorders } from "./TableBorders.ts";
import { TableCellMargins } from "./TableCellMargins.ts";
import { TableNodeLook } from "./TableNodeLook.ts";
import { TableWidthProp } from "./TableWidthProp.ts";

/** The formatting of a table. Missing members are inherited from the table style. */
@registerNodeType
export class TableStylingProps extends BasedNode {
  static override _typeName: string | undefined = "TableStylingProps";

  @field @hasType("string") accessor styleId: string | undefined;
  /** The number of rows in each horizontal band. */
  @field @hasType("number") accessor tblStyleRowBandSize: number | undefined;
  /** The number of columns in each vertical band. */
  @field @hasType("number") accessor tblStyleColBandSize: number | undefined;
  @field @hasType("string") accessor jc: string | undefined;
  /** Whether columns have fixed widths ("fixed") or adapt to their content ("autofit"). */
  @field @hasType("string") accessor tblLayout: string | undefined;
  @field @hasType("string") accessor tblCaption: string | undefined;
  @nodeField(() => TableWidthProp) accessor tblW: TableWidthProp | undefined;
  @nodeField(() => TableWidthProp) accessor tblCellSpacing: TableWidthProp | undefined;
  @nodeField(() => TableWidthProp) accessor tblInd: TableWidthProp | undefined;
  @nodeField(() => ShadingStyle) accessor shd: ShadingStyle | undefined;
  /** The default margins of cells. */
  @nodeField(() => TableCellMargins) accessor tblCellMar: TableCellMargins | undefined;
  @nodeField(() => TableBorders) accessor tblBorders: TableBorders | undefined;
  /** The parts of the table style that apply. */
  @nodeField(() => TableNodeLook) accessor tblLook: TableNodeLook | undefined;
}
