import { NoBreakHyphenIdentity } from "../../common/identities.ts";
import { TextNodeBase } from "./TextNodeBase.ts";

/** A hyphen at which no line ends. */
@NoBreakHyphenIdentity.identifyAndRegister
export class NoBreakHyphenNode extends TextNodeBase {
  /** A sign of the model's own. What draws or copies the text writes a hyphen. */
  get value(): string {
    return "\u0013";
  }
}
