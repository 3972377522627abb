import { nodeField } from "../../common/fields.ts";
import { registerNodeType } from "../../common/nodeTypes.ts";
import { BorderSet } from "./BorderSet.ts";
import { BorderStyle } from "./BorderStyle.ts";

/** The borders around a table and between its cells. */
@registerNodeType
export class TableBorders extends BorderSet {
  static override _typeName: string | undefined = "TableBorders";

  /** The borders between rows. */
  @nodeField(() => BorderStyle) accessor insideH: BorderStyle | undefined;
  /** The borders between columns. */
  @nodeField(() => BorderStyle) accessor insideV: BorderStyle | undefined;
}
