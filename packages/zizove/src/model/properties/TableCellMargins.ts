import { BasedNode } from "../../common/BasedNode.ts";
import { nodeField } from "../../common/fields.ts";
import { registerNodeType } from "../../common/nodeTypes.ts";
import { TableWidthProp } from "./TableWidthProp.ts";

/** The distances between the borders of a cell and its content. */
@registerNodeType
export class TableCellMargins extends BasedNode {
  static override _typeName: string | undefined = "TableCellMargins";

  @nodeField(() => TableWidthProp) accessor start: TableWidthProp | undefined;
  @nodeField(() => TableWidthProp) accessor top: TableWidthProp | undefined;
  @nodeField(() => TableWidthProp) accessor end: TableWidthProp | undefined;
  @nodeField(() => TableWidthProp) accessor bottom: TableWidthProp | undefined;
}
