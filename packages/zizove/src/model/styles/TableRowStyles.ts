import { registerNodeType } from "../../common/nodeTypes.ts";
import { TableRowStylingProps } from "../properties/TableRowStylingProps.ts";
import { revisionableNode } from "../revisions/revisionable.ts";
import { StyleRecord } from "./StyleRecord.ts";

/** The own formatting of a table row. */
@registerNodeType
export class TableRowStyles extends StyleRecord {
  static override _typeName: string | undefined = "TableRowStyles";

  @revisionableNode(() => TableRowStylingProps) override accessor trPr: TableRowStylingProps | undefined = undefined;
}
