import { BasedNode } from "../../common/BasedNode.ts";
import { field } from "../../common/fields.ts";
import { SectionReferenceIdentity } from "./identities.ts";

/** The pages for which a section can have a header of its own. */
export type PageKind = "default" | "first" | "even";

/** The headers or the footers of a section, by the ids of the relationships that lead to them. */
@SectionReferenceIdentity.identifyAndRegister
export class SectionReference extends BasedNode {
  @field accessor defaultId: string | undefined;
  @field accessor firstId: string | undefined;
  @field accessor evenId: string | undefined;
}
