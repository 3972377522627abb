import { BasedNode } from "../../common/BasedNode.ts";
import { field, hasType } from "../../common/fields.ts";
import { registerNodeType } from "../../common/nodeTypes.ts";
import { defaultPageSize } from "./pageDefaults.ts";

/** The page size of a section, in pixels. */
@registerNodeType
export class SectionSize extends BasedNode {
  static override _typeName: string | undefined = "SectionSize";

  @field accessor w: number = defaultPageSize.w;
  @field accessor h: number = defaultPageSize.h;
  @field accessor orient = "portrait";
  /** The paper code for the printer. */
  @field @hasType("number") accessor code: number | undefined;
}
