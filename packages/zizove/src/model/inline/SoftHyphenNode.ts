import { SoftHyphenIdentity } from "../../common/identities.ts";
import { TextNodeBase } from "./TextNodeBase.ts";

/** A place where a word may be divided. */
@SoftHyphenIdentity.identifyAndRegister
export class SoftHyphenNode extends TextNodeBase {
  get value(): string {
    return "-";
  }
}
