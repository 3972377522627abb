import { dataDeserialize, get } from "@zorvy/xsd-types";
import type { ModelNode } from "../../common/ModelNode.ts";
import { readOutline } from "./readDrawingShapes.ts";
import type { Outline } from "./Shape.ts";

/** The line around a picture. It is only shown: a save writes what was read. */
export function pictureOutline(picture: ModelNode): Outline | undefined {
  const line = picture.unsupported.pic?.spPr?.ln;
  return line && readOutline(dataDeserialize(line, get("a:CT_LineProperties")), undefined);
}
