import { BasedNode } from "../../common/BasedNode.ts";
import { field, holds } from "../../common/fields.ts";
import { registerNodeType } from "../../common/nodeTypes.ts";
import { defaultPageSize } from "./pageDefaults.ts";

/** The size of a section's pages, in pixels. */
@registerNodeType
export class SectionSize extends BasedNode {
  static override _typeName: string | undefined = "SectionSize";

  @field accessor w: number = defaultPageSize.w;
  @field accessor h: number = defaultPageSize.h;
  @field accessor orient = "portrait";
  /** The printer's number for the paper. */
  @field @holds("number") accessor code: number | undefined;
}
