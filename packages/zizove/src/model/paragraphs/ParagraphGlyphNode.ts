import { ParagraphGlyphIdentity, SectionIdentity } from "../../common/identities.ts";
import { TailNode } from "../../common/ModelTreeNode.ts";
import { TextNodeBaseMixin } from "../inline/TextNodeBase.ts";

/**
 * The paragraph mark at the end of a paragraph. It has its own run formatting, and revisions if paragraphs were split
 * or joined.
 */
@ParagraphGlyphIdentity.identifyAndRegister
export class ParagraphGlyphNode extends TextNodeBaseMixin(TailNode) {
  get value(): string {
    return "¶";
  }

  /** Whether the mark also ends its section: the paragraph is the last one of a section that another one follows. */
  isSectionSplitter(): boolean {
    const section = this.parent!.parent;
    return SectionIdentity.is(section) && section.hasRoot && !section.isLastInParent && this.parent!.isLastInParent;
  }

  /** Whether another block follows in the same parent. */
  isParagraphSplitter(): boolean {
    return this.parent!.hasParent && !this.parent!.isLastInParent;
  }
}
