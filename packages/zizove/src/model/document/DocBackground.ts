import { nodeField } from "../../common/fields.ts";
import { registerNodeType } from "../../common/nodeTypes.ts";
import { BasedPictureNode } from "../drawings/pictureNodes.ts";
import { Color } from "../properties/Color.ts";

/** The background of all pages: a colour, optionally with a picture. */
@registerNodeType
export class DocBackground extends Color {
  static override _typeName: string | undefined = "DocBackground";

  @nodeField(() => BasedPictureNode) accessor drawing: BasedPictureNode | undefined;
}
