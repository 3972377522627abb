import { field } from "../../common/fields.ts";
import { registerNodeType } from "../../common/nodeTypes.ts";
import { BorderSet } from "../properties/BorderSet.ts";

/** The border around the pages of a section. */
@registerNodeType
export class SectionBorders extends BorderSet {
  static override _typeName: string | undefined = "SectionBorders";

  /** The pages with the border. */
  @field accessor display = "allPages";
  /** Whether the distance is measured from the edge of the page or from the text. */
  @field accessor offsetFrom = "page";
  /** Whether the border is in front of the text or behind it. */
  @field accessor zOrder = "front";
}
