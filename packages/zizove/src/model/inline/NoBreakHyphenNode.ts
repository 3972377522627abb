import { NoBreakHyphenIdentity } from "../../common/identities.ts";
import { TextNodeBase } from "./TextNodeBase.ts";

/** A hyphen without a line break opportunity. */
@NoBreakHyphenIdentity.identifyAndRegister
export class NoBreakHyphenNode extends TextNodeBase {
  /** An internal character. Drawing and copying replace it with a hyphen. */
  get value(): string {
    return "\u0013";
  }
}
