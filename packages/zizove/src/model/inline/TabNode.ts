import { TabIdentity } from "../../common/identities.ts";
import type { ParagraphNode } from "../ParagraphNode/ParagraphNode.ts";
import { TextNodeBase } from "./TextNodeBase.ts";

/** A jump to the next tab stop. */
@TabIdentity.identifyAndRegister
export class TabNode extends TextNodeBase {
  get value(): string {
    return "\t";
  }

  get paragraph(): ParagraphNode | undefined {
    return this.parent as ParagraphNode | undefined;
  }
}
