import { ParagraphGlyphIdentity, SectionIdentity } from "../../common/identities.ts";
import { TailNode } from "../../common/ModelTreeNode.ts";
import { TextNodeBaseMixin } from "../inline/TextNodeBase.ts";

/**
 * The mark that ends a paragraph. It has run formatting of its own, and revisions where paragraphs were split or
 * joined.
 */
@ParagraphGlyphIdentity.identifyAndRegister
export class ParagraphGlyphNode extends TextNodeBaseMixin(TailNode) {
  get value(): string {
    return "¶";
  }

  /** Whether the paragraph is the last of a section that another one follows: then the mark also ends the section. */
  isSectionSplitter(): boolean {
    const section = this.parent!.parent;
    return SectionIdentity.is(section) && section.hasRoot && !section.isLastInParent && this.parent!.isLastInParent;
  }

  /** Whether another paragraph or table follows in the same place. */
  isParagraphSplitter(): boolean {
    return this.parent!.hasParent && !this.parent!.isLastInParent;
  }
}
