import { field } from "../../common/fields.ts";
import { BreakIdentity } from "../../common/identities.ts";
import { TextNodeBase } from "./TextNodeBase.ts";

/** The end of a line, a column or a page within a paragraph. */
@BreakIdentity.identifyAndRegister
export class BreakNode extends TextNodeBase {
  /** "page", "column" or "textWrapping", which is also meant when there is none. */
  @field accessor type: string | undefined;
  /** On which side the text after a text-wrapping break makes way for pictures no longer. */
  @field accessor clear: string | undefined;

  get value(): string {
    return "\u0085";
  }
}
