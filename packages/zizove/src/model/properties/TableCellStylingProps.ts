import { BasedNode } from "../../common/BasedNode.ts";
import { field, hasType, nodeField } from "../../common/fields.ts";
import { registerNodeType } from "../../common/nodeTypes.ts";
import { ShadingStyle } from "./ShadingStyle.ts";
import { TableCellBorders } from "./TableCellBorders.ts";
import { TableCellMargins } from "./TableCellMargins.ts";
import { TableWidthProp } from "./TableWidthProp.ts";

/** The formatting of a table cell. */
@registerNodeType
export class TableCellStylingProps extends BasedNode {
  static override _typeName: string | undefined = "TableCellStylingProps";

  @field @hasType("boolean") accessor noWrap: boolean | undefined;
  @field @hasType("string") accessor textDirection: string | undefined;
  /** Whether text is fitted to the width of the cell. */
  @field @hasType("boolean") accessor tcFitText: boolean | undefined;
  @field @hasType("string") accessor vAlign: string | undefined;
  /** Whether the height of the row ignores the paragraph mark at the end of the cell. */
  @field @hasType("boolean") accessor hideMark: boolean | undefined;
  /** The preferred width of the cell. The actual width is determined by the table grid. */
  @nodeField(() => TableWidthProp) accessor tcW: TableWidthProp | undefined;
  @nodeField(() => TableCellBorders) accessor tcBorders: TableCellBorders | undefined;
  @nodeField(() => ShadingStyle) accessor shd: ShadingStyle | undefined;
  @nodeField(() => TableCellMargins) accessor tcMar: TableCellMargins | undefined;
}
