import { field } from "../../common/fields.ts";
import { TextIdentity } from "../../common/identities.ts";
import { TextNodeBase } from "./TextNodeBase.ts";

/** A stretch of text with one formatting. */
@TextIdentity.identifyAndRegister
export class TextNode extends TextNodeBase {
  @field accessor value = "";
}
