import { nodeField } from "../../common/fields.ts";
import type { ModelNode } from "../../common/ModelNode.ts";
import { findNodeType, registerNodeType } from "../../common/nodeTypes.ts";
import { Color } from "../properties/Color.ts";

/** What lies behind the text of all pages: a colour, and perhaps a picture. */
@registerNodeType
export class DocBackground extends Color {
  static override _typeName: string | undefined = "DocBackground";

  @nodeField(() => findNodeType("BasedPictureNode")) accessor drawing: ModelNode | undefined;
}
