import { field, holds } from "../../common/fields.ts";
import { registerNodeType } from "../../common/nodeTypes.ts";
import { BorderStyle } from "./BorderStyle.ts";

/** One line of the border around a page, which may be a row of pictures. */
@registerNodeType
export class PageBorderStyle extends BorderStyle {
  static override _typeName: string | undefined = "PageBorderStyle";

  /** The relationship that leads to the picture. */
  @field @holds("string") accessor id: string | undefined;

  get imageRef() {
    return this.id === undefined ? undefined : this.root.rels?.get(this.id);
  }
}
