import { field, hasType } from "../../common/fields.ts";
import { TabIdentity } from "../../common/identities.ts";
import type { ParagraphNode } from "../paragraphs/ParagraphNode.ts";
import { TextNodeBase } from "./TextNodeBase.ts";

/** A tab position relative to the ends of the line, independent of the paragraph's tab stops. */
export interface PositionalTabStop {
  /** "left", "center" or "right": both the position in the line and the alignment of the text after it. */
  readonly alignment?: string;
  /** Whether the line ends at the "margin" or the "indent" of the paragraph. */
  readonly relativeTo?: string;
  readonly leader?: string;
}

/** A tab character. */
@TabIdentity.identifyAndRegister
export class TabNode extends TextNodeBase {
  /** The position to move to, instead of the next tab stop. */
  @field @hasType({ alignment: "string", relativeTo: "string", leader: "string" }) accessor stop:
    | PositionalTabStop
    | undefined;

  get value(): string {
    return "\t";
  }

  get paragraph(): ParagraphNode | undefined {
    return this.parent as ParagraphNode | undefined;
  }
}
