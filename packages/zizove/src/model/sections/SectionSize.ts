import { BasedNode } from "../../common/BasedNode.ts";
import { field } from "../../common/fields.ts";
import { SectionSizeIdentity } from "./identities.ts";
import { defaultPageSize } from "./pageDefaults.ts";

/** The size of a section's pages, in pixels. */
@SectionSizeIdentity.identifyAndRegister
export class SectionSize extends BasedNode {
  @field accessor w: number = defaultPageSize.w;
  @field accessor h: number = defaultPageSize.h;
  @field accessor orient = "portrait";
  /** The printer's number for the paper. */
  @field accessor code: number | undefined;
}
