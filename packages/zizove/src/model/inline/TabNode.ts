import { field, holds } from "../../common/fields.ts";
import { TabIdentity } from "../../common/identities.ts";
import type { ParagraphNode } from "../paragraphs/ParagraphNode.ts";
import { TextNodeBase } from "./TextNodeBase.ts";

/** A place in the line that goes by its ends, whatever tab stops the paragraph has. */
export interface OwnTabStop {
  /** "left", "center" or "right": both where in the line it is, and how the text after it stands there. */
  readonly alignment?: string;
  /** Whether the line ends at the "margin" or at the "indent". */
  readonly relativeTo?: string;
  readonly leader?: string;
}

/** A jump to the next tab stop. */
@TabIdentity.identifyAndRegister
export class TabNode extends TextNodeBase {
  /** Where the jump goes instead. */
  @field @holds({ alignment: "string", relativeTo: "string", leader: "string" }) accessor stop: OwnTabStop | undefined;

  get value(): string {
    return "\t";
  }

  get paragraph(): ParagraphNode | undefined {
    return this.parent as ParagraphNode | undefined;
  }
}
