import { BasedNode } from "../../common/BasedNode.ts";
import { field, nodeField } from "../../common/fields.ts";
import type { ModelNode } from "../../common/ModelNode.ts";
import { findNodeType, registerNodeType } from "../../common/nodeTypes.ts";

/** A picture that stands for the bullets of a level. */
@registerNodeType
export class NumberingBulletPicture extends BasedNode {
  static override _typeName: string | undefined = "NumberingBulletPicture";

  @field accessor numPicBulletId!: number;
  @nodeField(() => findNodeType("BasedPictureNode")) accessor drawing: ModelNode | undefined;
}
