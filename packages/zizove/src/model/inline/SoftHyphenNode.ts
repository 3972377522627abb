import { SoftHyphenIdentity } from "../../common/identities.ts";
import { TextNodeBase } from "./TextNodeBase.ts";

/** An optional hyphen, where a word may be divided at the end of a line. */
@SoftHyphenIdentity.identifyAndRegister
export class SoftHyphenNode extends TextNodeBase {
  get value(): string {
    return "-";
  }
}
