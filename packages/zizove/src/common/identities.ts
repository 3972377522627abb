/*
 * Lets other modules test what kind a node is without loading its class. The node classes come in
 * as types only, so `Identity.ts` is all that is loaded at run time, and the node modules can use
 * these constants without an import cycle through here. A check reads the `_typeName` that
 * `registerNodeType` put on the prototype, and snapshots name their class by the same text, so
 * each text must equal the registered name exactly. The kinds at the end are combined on loading,
 * so they must stand below the constants they take.
 */
import type { CommentNode } from "../model/comments/CommentNode.ts";
import type { CommentRange, CommentRangeEnd } from "../model/comments/CommentRange.ts";
import type { RevisionCommentAnswerNode } from "../model/comments/RevisionCommentAnswerNode.ts";
import type { RevisionCommentNode } from "../model/comments/RevisionCommentNode.ts";
import type { DocumentNode } from "../model/document/DocumentNode.ts";
import type { BasedPictureNode, IgnoredTreePictureNode, TreePictureNode } from "../model/drawings/pictureNodes.ts";
import type { OMathParaNode } from "../model/equations/mathNodes.ts";
import type { ComplexFieldEnd } from "../model/fields/ComplexFieldEnd.ts";
import type { ComplexFieldHyperlink } from "../model/fields/ComplexFieldHyperlink.ts";
import type { ComputedField } from "../model/fields/ComputedField.ts";
import type { PageNumber } from "../model/fields/PageNumber.ts";
import type { PageReference } from "../model/fields/PageReference.ts";
import type { TocNode } from "../model/fields/TocNode.ts";
import type { UnsupportedComplexField } from "../model/fields/UnsupportedComplexField.ts";
import type { BookmarkEndNode } from "../model/inline/BookmarkEndNode.ts";
import type { BookmarkNode } from "../model/inline/BookmarkNode.ts";
import type { BreakNode } from "../model/inline/BreakNode.ts";
import type { NoBreakHyphenNode } from "../model/inline/NoBreakHyphenNode.ts";
import type { SoftHyphenNode } from "../model/inline/SoftHyphenNode.ts";
import type { SpecialCharacterNode } from "../model/inline/SpecialCharacterNode.ts";
import type { TabNode } from "../model/inline/TabNode.ts";
import type { TextNode } from "../model/inline/TextNode.ts";
import type { UnsupportedRunChild } from "../model/inline/UnsupportedRunChild.ts";
import type { UnsupportedTreeNode } from "../model/inline/UnsupportedTreeNode.ts";
import type { NumberingNode } from "../model/numbering/NumberingNode.ts";
import type { ParagraphGlyphNode } from "../model/paragraphs/ParagraphGlyphNode.ts";
import type { ParagraphNode } from "../model/paragraphs/ParagraphNode.ts";
import type { SectionFooterNode } from "../model/sections/SectionFooterNode.ts";
import type { SectionHeaderNode } from "../model/sections/SectionHeaderNode.ts";
import type { SectionNode } from "../model/sections/SectionNode.ts";
import type { TableCellNode } from "../model/tables/TableCellNode.ts";
import type { TableNode } from "../model/tables/TableNode.ts";
import type { TableRowNode } from "../model/tables/TableRowNode.ts";
import { anyOfIdentities, Identity } from "./Identity.ts";

/** The kinds of node in a document. Each has the name of its class. */
export const DocumentIdentity = new Identity<DocumentNode>("DocumentNode");
/**
 * `canHold` keys its table of holders by this name: a section stands only in a document, and a
 * document takes nothing but sections.
 */
export const SectionIdentity = new Identity<SectionNode>("SectionNode");
export const SectionHeaderIdentity = new Identity<SectionHeaderNode>("SectionHeaderNode");
export const SectionFooterIdentity = new Identity<SectionFooterNode>("SectionFooterNode");
/**
 * As a parent in `canHold`, it turns down other paragraphs and tables.
 */
export const ParagraphIdentity = new Identity<ParagraphNode>("ParagraphNode");
export const ParagraphGlyphIdentity = new Identity<ParagraphGlyphNode>("ParagraphGlyphNode");
export const NumberingIdentity = new Identity<NumberingNode>("NumberingNode");
export const TextIdentity = new Identity<TextNode>("TextNode");
export const TabIdentity = new Identity<TabNode>("TabNode");
export const BreakIdentity = new Identity<BreakNode>("BreakNode");
export const NoBreakHyphenIdentity = new Identity<NoBreakHyphenNode>("NoBreakHyphenNode");
export const SoftHyphenIdentity = new Identity<SoftHyphenNode>("SoftHyphenNode");
export const SpecialCharacterIdentity = new Identity<SpecialCharacterNode>("SpecialCharacterNode");
export const OMathParaIdentity = new Identity<OMathParaNode>("OMathParaNode");
export const UnsupportedRunChildIdentity = new Identity<UnsupportedRunChild>("UnsupportedRunChild");
/**
 * This kind alone doesn't settle whether a node marks a position: `isPositionMarker` goes by the
 * tag in `unsupported`, so "proofErr" and "moveFromRangeStart" do, and "smartTag" doesn't.
 */
export const UnsupportedTreeIdentity = new Identity<UnsupportedTreeNode>("UnsupportedTreeNode");
export const TableIdentity = new Identity<TableNode>("TableNode");
/**
 * Bound on both sides in `canHold`: a row stands only in a table, and holds nothing but cells.
 */
export const TableRowIdentity = new Identity<TableRowNode>("TableRowNode");
/**
 * A cell stands only in a row, but it is no exclusive holder itself, so its own children fall
 * under the general rules of `canHold`.
 */
export const TableCellIdentity = new Identity<TableCellNode>("TableCellNode");
export const TreePictureIdentity = new Identity<TreePictureNode>("TreePictureNode");
export const IgnoredTreePictureIdentity = new Identity<IgnoredTreePictureNode>("IgnoredTreePictureNode");
export const BasedPictureIdentity = new Identity<BasedPictureNode>("BasedPictureNode");
/**
 * `marksPlace` lists this name and that of the bookmark's end outright, besides the classes
 * derived from the anchor nodes, so that `canHold` accepts them outside paragraphs even if they
 * are leaves.
 */
export const BookmarkIdentity = new Identity<BookmarkNode>("BookmarkNode");
export const BookmarkEndIdentity = new Identity<BookmarkEndNode>("BookmarkEndNode");
export const CommentIdentity = new Identity<CommentNode>("CommentNode");
export const RevisionCommentIdentity = new Identity<RevisionCommentNode>("RevisionCommentNode");
export const RevisionCommentAnswerIdentity = new Identity<RevisionCommentAnswerNode>("RevisionCommentAnswerNode");
export const CommentRangeIdentity = new Identity<CommentRange>("CommentRange");
export const CommentRangeEndIdentity = new Identity<CommentRangeEnd>("CommentRangeEnd");
/**
 * Has no type argument, like its end below: a check tells the kind, but promises no members of a
 * particular class.
 */
export const SpellingErrorIgnoreRangeIdentity = new Identity("SpellingErrorIgnoreRange");
export const SpellingErrorIgnoreRangeEndIdentity = new Identity("SpellingErrorIgnoreRangeEnd");
export const ComplexFieldEndIdentity = new Identity<ComplexFieldEnd>("ComplexFieldEnd");
export const ComplexFieldHyperlinkIdentity = new Identity<ComplexFieldHyperlink>("ComplexFieldHyperlink");
export const UnsupportedComplexFieldIdentity = new Identity<UnsupportedComplexField>("UnsupportedComplexField");
export const ComputedFieldIdentity = new Identity<ComputedField>("ComputedField");
export const PageNumberIdentity = new Identity<PageNumber>("PageNumber");
export const PageReferenceIdentity = new Identity<PageReference>("PageReference");
export const TocIdentity = new Identity<TocNode>("TocNode");

/** The nodes that end a line. */
export const LineBreakKind = anyOfIdentities(ParagraphGlyphIdentity, BreakIdentity);
/**
 * Leaves out the comment ranges, which count as position markers instead.
 */
export const CommentKind = anyOfIdentities(CommentIdentity, RevisionCommentIdentity, RevisionCommentAnswerIdentity);
/**
 * Membership goes by this list, so a further computed field has to be added here. Hyperlinks,
 * unsupported fields and field ends are not in it.
 */
export const AnyComputedFieldKind = anyOfIdentities(
  ComputedFieldIdentity,
  PageNumberIdentity,
  PageReferenceIdentity,
  TocIdentity,
);
export const AnyHeaderFooterKind = anyOfIdentities(SectionHeaderIdentity, SectionFooterIdentity);
/**
 * Takes in ignored pictures too, so a caller that must skip them has to test for
 * `IgnoredTreePictureIdentity` as well.
 */
export const PictureKind = anyOfIdentities(TreePictureIdentity, IgnoredTreePictureIdentity, BasedPictureIdentity);
