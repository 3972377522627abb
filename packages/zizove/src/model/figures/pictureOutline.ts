import { dataDeserialize, get } from "@zorvy/xsd-types";
import type { ModelNode } from "../../common/ModelNode.ts";
import { readOutline } from "./readDrawingShapes.ts";
import type { Outline } from "./Shape.ts";

/** Returns the border of a picture. It is only used for display: a save writes the original element. */
export function pictureOutline(picture: ModelNode): Outline | undefined {
  const line = picture.unsupported.pic?.spPr?.ln;
  return line && readOutline(dataDeserialize(line, get("a:CT_LineProperties")), undefined);
}
