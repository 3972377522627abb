import { registerNodeType } from "../../common/nodeTypes.ts";
import { TableStylingProps } from "../properties/TableStylingProps.ts";
import { revisionableNode } from "../revisions/revisionable.ts";
import { StyleRecord } from "./StyleRecord.ts";

/** The own formatting of a table. */
@registerNodeType
export class TableInlineNodeStyles extends StyleRecord {
  static override _typeName: string | undefined = "TableInlineNodeStyles";

  @revisionableNode(() => TableStylingProps) override accessor tblPr: TableStylingProps | undefined = undefined;
}
