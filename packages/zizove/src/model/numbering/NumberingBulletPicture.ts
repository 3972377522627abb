import { BasedNode } from "../../common/BasedNode.ts";
import { field, hasType, nodeField } from "../../common/fields.ts";
import { registerNodeType } from "../../common/nodeTypes.ts";
import { BasedPictureNode } from "../drawings/pictureNodes.ts";

/** A picture that is used as the bullet of a level. */
@registerNodeType
export class NumberingBulletPicture extends BasedNode {
  static override _typeName: string | undefined = "NumberingBulletPicture";

  @field @hasType("number") accessor numPicBulletId!: number;
  @nodeField(() => BasedPictureNode) accessor drawing: BasedPictureNode | undefined;
}
