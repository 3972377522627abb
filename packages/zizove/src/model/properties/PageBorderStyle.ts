import { field, hasType } from "../../common/fields.ts";
import { registerNodeType } from "../../common/nodeTypes.ts";
import { BorderStyle } from "./BorderStyle.ts";

/** A border line around a page. It can consist of repeated pictures. */
@registerNodeType
export class PageBorderStyle extends BorderStyle {
  static override _typeName: string | undefined = "PageBorderStyle";

  /** The id of the relationship with the picture. */
  @field @hasType("string") accessor id: string | undefined;

  get imageRef() {
    return this.id === undefined ? undefined : this.root.rels?.get(this.id);
  }
}
