import { nodeField } from "../../common/fields.ts";
import { registerNodeType } from "../../common/nodeTypes.ts";
import { BorderStyle } from "./BorderStyle.ts";
import { TableBorders } from "./TableBorders.ts";

/** The borders of a cell, with the lines across it. */
@registerNodeType
export class TableCellBorders extends TableBorders {
  static override _typeName: string | undefined = "TableCellBorders";

  /** From the top left corner to the bottom right one. */
  @nodeField(() => BorderStyle) accessor tl2br: BorderStyle | undefined;
  /** From the top right corner to the bottom left one. */
  @nodeField(() => BorderStyle) accessor tr2bl: BorderStyle | undefined;
}
