import { BasedNode } from "../../common/BasedNode.ts";
import { field, fieldWithFallback, hasType } from "../../common/fields.ts";
import { registerNodeType } from "../../common/nodeTypes.ts";

/** A length in a table. It can be absolute, a percentage or automatic. */
@registerNodeType
export class TableWidthProp extends BasedNode {
  static override _typeName: string | undefined = "TableWidthProp";

  /** In pixels if the type is "dxa", otherwise as in the file. */
  @fieldWithFallback(0) @hasType("number") accessor w!: number;
  @field @hasType("string") accessor type: string | undefined;

  /** The length in pixels, or 0 if it isn't absolute. */
  get value(): number {
    return this.type === "dxa" ? this.w : 0;
  }
}
