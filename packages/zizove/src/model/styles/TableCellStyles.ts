import { registerNodeType } from "../../common/nodeTypes.ts";
import { TableCellStylingProps } from "../properties/TableCellStylingProps.ts";
import { revisionableNode } from "../revisions/revisionable.ts";
import { StyleRecord } from "./StyleRecord.ts";

/** The own formatting of a table cell. */
@registerNodeType
export class TableCellStyles extends StyleRecord {
  static override _typeName: string | undefined = "TableCellStyles";

  @revisionableNode(() => TableCellStylingProps) override accessor tcPr: TableCellStylingProps | undefined = undefined;
}
