import { BasedNode } from "../../common/BasedNode.ts";
import { field, nodeField } from "../../common/fields.ts";
import { registerNodeType } from "../../common/nodeTypes.ts";
import { TableWidthProp } from "./TableWidthProp.ts";

/** The height of a row in pixels, and whether it is exact or the least. */
export interface RowHeight {
  val?: number;
  hRule?: string;
}

/** How a table row looks. */
@registerNodeType
export class TableRowStylingProps extends BasedNode {
  static override _typeName: string | undefined = "TableRowStylingProps";

  /** Columns of the grid that stay empty before the first cell and after the last. */
  @field accessor gridBefore: number | undefined;
  @field accessor gridAfter: number | undefined;
  /** Keep the row on one page. */
  @field accessor cantSplit: boolean | undefined;
  @field accessor trHeight: RowHeight | undefined;
  /** Repeat the row at the top of every page. */
  @field accessor tblHeader: boolean | undefined;
  @field accessor jc: string | undefined;
  @field accessor hidden: boolean | undefined;
  @nodeField(() => TableWidthProp) accessor tblCellSpacing: TableWidthProp | undefined;
  /** The widths of the empty columns before the first cell and after the last. */
  @nodeField(() => TableWidthProp) accessor wBefore: TableWidthProp | undefined;
  @nodeField(() => TableWidthProp) accessor wAfter: TableWidthProp | undefined;
}
