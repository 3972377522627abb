import { field } from "../../common/fields.ts";
import { BorderStyle } from "./BorderStyle.ts";
import { PageBorderStyleIdentity } from "./identities.ts";

/** One line of the border around a page, which may be a row of pictures. */
@PageBorderStyleIdentity.identifyAndRegister
export class PageBorderStyle extends BorderStyle {
  /** The relationship that leads to the picture. */
  @field accessor id: string | undefined;

  get imageRef() {
    return this.id === undefined ? undefined : this.root.rels?.get(this.id);
  }
}
