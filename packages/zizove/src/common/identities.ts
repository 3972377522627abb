import { anyOfIdentities, Identity } from "./Identity.ts";

/** The kinds of node that a document consists of. Each is the name of the class that carries it. */
export const DocumentIdentity = new Identity("DocumentNode");
export const SectionIdentity = new Identity("SectionNode");
export const SectionHeaderIdentity = new Identity("SectionHeaderNode");
export const SectionFooterIdentity = new Identity("SectionFooterNode");
export const ParagraphIdentity = new Identity("ParagraphNode");
export const ParagraphGlyphIdentity = new Identity("ParagraphGlyphNode");
export const NumberingIdentity = new Identity("NumberingNode");
export const TextIdentity = new Identity("TextNode");
export const TabIdentity = new Identity("TabNode");
export const BreakIdentity = new Identity("BreakNode");
export const NoBreakHyphenIdentity = new Identity("NoBreakHyphenNode");
export const SoftHyphenIdentity = new Identity("SoftHyphenNode");
export const SpecialCharacterIdentity = new Identity("SpecialCharacterNode");
export const UnsupportedRunChildIdentity = new Identity("UnsupportedRunChild");
export const UnsupportedTreeIdentity = new Identity("UnsupportedTreeNode");
export const TableIdentity = new Identity("TableNode");
export const TableRowIdentity = new Identity("TableRowNode");
export const TableCellIdentity = new Identity("TableCellNode");
export const TreePictureIdentity = new Identity("TreePictureNode");
export const IgnoredTreePictureIdentity = new Identity("IgnoredTreePictureNode");
export const BasedPictureIdentity = new Identity("BasedPictureNode");
export const BookmarkIdentity = new Identity("BookmarkNode");
export const CommentIdentity = new Identity("CommentNode");
export const RevisionCommentIdentity = new Identity("RevisionCommentNode");
export const RevisionCommentAnswerIdentity = new Identity("RevisionCommentAnswerNode");
export const CommentRangeIdentity = new Identity("CommentRange");
export const CommentRangeEndIdentity = new Identity("CommentRangeEnd");
export const SpellingErrorIgnoreRangeIdentity = new Identity("SpellingErrorIgnoreRange");
export const SpellingErrorIgnoreRangeEndIdentity = new Identity("SpellingErrorIgnoreRangeEnd");
export const ComplexFieldEndIdentity = new Identity("ComplexFieldEnd");
export const ComputedFieldIdentity = new Identity("ComputedField");
export const PageNumberIdentity = new Identity("PageNumber");
export const PageReferenceIdentity = new Identity("PageReference");
export const TocIdentity = new Identity("TocNode");

/** What ends a line wherever it stands. */
export const LineBreakKind = anyOfIdentities(ParagraphGlyphIdentity, BreakIdentity);
export const CommentKind = anyOfIdentities(CommentIdentity, RevisionCommentIdentity, RevisionCommentAnswerIdentity);
export const AnyComputedFieldKind = anyOfIdentities(
  ComputedFieldIdentity,
  PageNumberIdentity,
  PageReferenceIdentity,
  TocIdentity,
);
export const HeaderFooterKind = anyOfIdentities(SectionHeaderIdentity, SectionFooterIdentity);
