import { BasedNode } from "../../common/BasedNode.ts";
import { field, holds, nodeField } from "../../common/fields.ts";
import { registerNodeType } from "../../common/nodeTypes.ts";
import { ShadingStyle } from "./ShadingStyle.ts";
import { TableCellBorders } from "./TableCellBorders.ts";
import { TableCellMargins } from "./TableCellMargins.ts";
import { TableWidthProp } from "./TableWidthProp.ts";

/** How a table cell looks. */
@registerNodeType
export class TableCellStylingProps extends BasedNode {
  static override _typeName: string | undefined = "TableCellStylingProps";

  @field @holds("boolean") accessor noWrap: boolean | undefined;
  @field @holds("string") accessor textDirection: string | undefined;
  /** Fit the text to the width of the cell. */
  @field @holds("boolean") accessor tcFitText: boolean | undefined;
  @field @holds("string") accessor vAlign: string | undefined;
  /** The mark that ends the cell doesn't count for the height of the row. */
  @field @holds("boolean") accessor hideMark: boolean | undefined;
  /** The width that the cell asks for. The grid of the table decides. */
  @nodeField(() => TableWidthProp) accessor tcW: TableWidthProp | undefined;
  @nodeField(() => TableCellBorders) accessor tcBorders: TableCellBorders | undefined;
  @nodeField(() => ShadingStyle) accessor shd: ShadingStyle | undefined;
  @nodeField(() => TableCellMargins) accessor tcMar: TableCellMargins | undefined;
}
