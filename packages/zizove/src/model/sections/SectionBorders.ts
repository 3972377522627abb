import { field } from "../../common/fields.ts";
import { registerNodeType } from "../../common/nodeTypes.ts";
import { BorderSet } from "../properties/BorderSet.ts";

/** The border around the pages of a section. */
@registerNodeType
export class SectionBorders extends BorderSet {
  static override _typeName: string | undefined = "SectionBorders";

  /** Which pages have it. */
  @field accessor display = "allPages";
  /** Whether its distance counts from the page's edge or from the text. */
  @field accessor offsetFrom = "page";
  /** Whether it lies in front of the text or behind it. */
  @field accessor zOrder = "front";
}
