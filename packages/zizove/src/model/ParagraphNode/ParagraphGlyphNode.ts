import { ParagraphGlyphIdentity } from "../../common/identities.ts";
import { TailNode } from "../../common/ModelTreeNode.ts";
import { TextNodeBaseMixin } from "../inline/TextNodeBase.ts";

/** The mark that ends a paragraph. It has run formatting of its own, and revisions where paragraphs were split or joined. */
@ParagraphGlyphIdentity.identifyAndRegister
export class ParagraphGlyphNode extends TextNodeBaseMixin(TailNode) {
  get value(): string {
    return "¶";
  }
}
