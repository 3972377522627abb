import { BasedNode } from "../../common/BasedNode.ts";
import { field, hasType } from "../../common/fields.ts";
import { AnyHeaderFooterKind } from "../../common/identities.ts";
import { registerNodeType } from "../../common/nodeTypes.ts";
import type { Relationship } from "../relationships/Relationship.ts";
import type { SectionFooterNode } from "./SectionFooterNode.ts";
import type { SectionHeaderNode } from "./SectionHeaderNode.ts";

/** The kinds of pages that can have a separate header or footer. */
export type PageKind = "default" | "first" | "even";

/** The headers or the footers of a section, by the ids of their relationships. */
@registerNodeType
export class SectionReference extends BasedNode {
  static override _typeName: string | undefined = "SectionReference";

  @field @hasType("string") accessor defaultId: string | undefined;
  @field @hasType("string") accessor firstId: string | undefined;
  @field @hasType("string") accessor evenId: string | undefined;

  get default(): Relationship | undefined {
    return this.#resolve(this.defaultId);
  }
  get first(): Relationship | undefined {
    return this.#resolve(this.firstId);
  }
  get even(): Relationship | undefined {
    return this.#resolve(this.evenId);
  }
  #resolve(id: string | undefined): Relationship | undefined {
    return id && this.hasRoot ? this.root.rels?.get(id) : undefined;
  }

  /** Returns the header or footer for a kind of page, or `undefined` if the section doesn't set one. */
  getByType(page: PageKind): SectionHeaderNode | SectionFooterNode | undefined {
    const content = (page === "first" ? this.first : page === "even" ? this.even : this.default)?.content;
    return AnyHeaderFooterKind.is(content) ? content : undefined;
  }
}
