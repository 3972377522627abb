import { dataDeserialize, get } from "@zorvy/xsd-types";
import type { ModelNode } from "../../common/ModelNode.ts";
import { readOutline } from "./readDrawingShapes.ts";
import type { ShapeOutline } from "./Shape.ts";

/** Returns the border of a picture. It is only used for display: a save writes the original element. */
export function readPictureOutline(picture: ModelNode): ShapeOutline | undefined {
  const line = picture.unsupported.pic?.spPr?.ln;
  return line && readOutline(dataDeserialize(line, get("a:CT_LineProperties")), undefined);
}
