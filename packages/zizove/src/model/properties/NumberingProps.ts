import { BasedNode } from "../../common/BasedNode.ts";
import { field, hasType } from "../../common/fields.ts";
import { registerNodeType } from "../../common/nodeTypes.ts";

/** The list that a paragraph belongs to, and its level. A list id of 0 means that it isn't in a list. */
@registerNodeType
export class NumberingProps extends BasedNode {
  static override _typeName: string | undefined = "NumberingProps";

  @field @hasType("number") accessor ilvl: number | undefined;
  @field @hasType("number") accessor numId: number | undefined;
}
