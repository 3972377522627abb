import { TabIdentity } from "../../common/identities.ts";
import { TextNodeBase } from "./TextNodeBase.ts";

@TabIdentity.identifyAndRegister
export class TabNode extends TextNodeBase {
  get value(): string {
    return "\t";
  }

  get paragraph(): any {
    return this.parent;
  }
}
