import { field, hasType, nodeField } from "../../common/fields.ts";
import { registerNodeType } from "../../common/nodeTypes.ts";
import { ParagraphStylingProps } from "../properties/ParagraphStylingProps.ts";
import { RunStylingProps } from "../properties/RunStylingProps.ts";
import { TableCellStylingProps } from "../properties/TableCellStylingProps.ts";
import { TableRowStylingProps } from "../properties/TableRowStylingProps.ts";
import type { TableStyleFlag } from "../properties/TableStyleMask.ts";
import { TableStylingProps } from "../properties/TableStylingProps.ts";
import { StyleRecord } from "./StyleRecord.ts";

/** A record with all groups of formatting, which table styles can have. */
export abstract class TableFormatting extends StyleRecord {
  @nodeField(() => RunStylingProps) override accessor rPr: RunStylingProps | undefined = undefined;
  @nodeField(() => ParagraphStylingProps) override accessor pPr: ParagraphStylingProps | undefined = undefined;
  @nodeField(() => TableStylingProps) override accessor tblPr: TableStylingProps | undefined = undefined;
  @nodeField(() => TableRowStylingProps) override accessor trPr: TableRowStylingProps | undefined = undefined;
  @nodeField(() => TableCellStylingProps) override accessor tcPr: TableCellStylingProps | undefined = undefined;
}

/** The formatting of a table style for a part of the table, such as the first row or a corner. */
@registerNodeType
export class TableStyles extends TableFormatting {
  static override _typeName: string | undefined = "TableStyles";

  @field @hasType("string") accessor type: TableStyleFlag | "wholeTable" | undefined;
}
