import { nodeField } from "../../common/fields.ts";
import { registerNodeType } from "../../common/nodeTypes.ts";
import { BasedPictureNode } from "../drawings/pictureNodes.ts";
import { Color } from "../properties/Color.ts";

/** What lies behind the text of all pages: a colour, and perhaps a picture. */
@registerNodeType
export class DocBackground extends Color {
  static override _typeName: string | undefined = "DocBackground";

  @nodeField(() => BasedPictureNode) accessor drawing: BasedPictureNode | undefined;
}
