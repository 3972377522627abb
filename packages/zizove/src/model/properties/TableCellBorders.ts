import { nodeField } from "../../common/fields.ts";
import { registerNodeType } from "../../common/nodeTypes.ts";
import { BorderStyle } from "./BorderStyle.ts";
import { TableBorders } from "./TableBorders.ts";

/** The borders of a cell, including diagonal ones. */
@registerNodeType
export class TableCellBorders extends TableBorders {
  static override _typeName: string | undefined = "TableCellBorders";

  /** The diagonal from the top left to the bottom right corner. */
  @nodeField(() => BorderStyle) accessor tl2br: BorderStyle | undefined;
  /** The diagonal from the top right to the bottom left corner. */
  @nodeField(() => BorderStyle) accessor tr2bl: BorderStyle | undefined;
}
