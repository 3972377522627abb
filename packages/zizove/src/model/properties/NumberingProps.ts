import { BasedNode } from "../../common/BasedNode.ts";
import { field, holds } from "../../common/fields.ts";
import { registerNodeType } from "../../common/nodeTypes.ts";

/** Which list a paragraph belongs to, and at which level. List 0 is none. */
@registerNodeType
export class NumberingProps extends BasedNode {
  static override _typeName: string | undefined = "NumberingProps";

  @field @holds("number") accessor ilvl: number | undefined;
  @field @holds("number") accessor numId: number | undefined;
}
