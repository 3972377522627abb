import { BasedNode } from "../../common/BasedNode.ts";
import { field, hasType, nodeField } from "../../common/fields.ts";
import { registerNodeType } from "../../common/nodeTypes.ts";
import { TableWidthProp } from "./TableWidthProp.ts";

/** The height of a row in pixels, and whether it is exact or a minimum. */
export interface RowHeight {
  val?: number;
  hRule?: string;
}

/** The formatting of a table row. */
@registerNodeType
export class TableRowStylingProps extends BasedNode {
  static override _typeName: string | undefined = "TableRowStylingProps";

  /** The number of grid columns that are empty before the first cell and after the last. */
  @field @hasType("number") accessor gridBefore: number | undefined;
  @field @hasType("number") accessor gridAfter: number | undefined;
  /** Whether the row is kept on one page. */
  @field @hasType("boolean") accessor cantSplit: boolean | undefined;
  @field @hasType({ val: "number", hRule: "string" }) accessor trHeight: RowHeight | undefined;
  /** Whether the row is repeated at the top of each page. */
  @field @hasType("boolean") accessor tblHeader: boolean | undefined;
  @field @hasType("string") accessor jc: string | undefined;
  @field @hasType("boolean") accessor hidden: boolean | undefined;
  @nodeField(() => TableWidthProp) accessor tblCellSpacing: TableWidthProp | undefined;
  /** The widths of the empty columns before the first cell and after the last. */
  @nodeField(() => TableWidthProp) accessor wBefore: TableWidthProp | undefined;
  @nodeField(() => TableWidthProp) accessor wAfter: TableWidthProp | undefined;
}
