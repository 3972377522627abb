import { BasedNode } from "../../common/BasedNode.ts";
import { field, fieldOr, holds } from "../../common/fields.ts";
import { registerNodeType } from "../../common/nodeTypes.ts";

/** A length in a table, which may also be a share of its width or left to the layout. */
@registerNodeType
export class TableWidthProp extends BasedNode {
  static override _typeName: string | undefined = "TableWidthProp";

  /** Pixels when the type is "dxa", otherwise what the file gives. */
  @fieldOr(0) @holds("number") accessor w!: number;
  @field @holds("string") accessor type: string | undefined;

  /** The length in pixels, 0 unless it is absolute. */
  get value(): number {
    return this.type === "dxa" ? this.w : 0;
  }
}
