import { BasedNode } from "../../common/BasedNode.ts";
import { field } from "../../common/fields.ts";
import { registerNodeType } from "../../common/nodeTypes.ts";
import { defaultSectionMargins } from "./pageDefaults.ts";

/** Margins on four sides, in pixels. */
abstract class Margins extends BasedNode {
  @field accessor left = 0;
  @field accessor top = 0;
  @field accessor right = 0;
  @field accessor bottom = 0;
}

/** The page margins of a section, in pixels. */
@registerNodeType
export class SectionMargins extends Margins {
  static override _typeName: string | undefined = "SectionMargins";

  @field accessor gutter = 0;
  /** The distance from the top of the page to the header. */
  @field accessor header = 0;
  /** The distance from the bottom of the page to the footer. */
  @field accessor footer = 0;

  constructor() {
    super();
    Object.assign(this, defaultSectionMargins);
  }
}
