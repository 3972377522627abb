export type { Chunk } from "./chunk/Chunk.ts";
export { readChunk, readChunkDeferred } from "./chunk/readChunk.ts";
export { writeChunk, writeChunkDeferred } from "./chunk/writeChunk.ts";
export { AnchorEndNode, AnchorNode } from "./common/AnchorNode.ts";
export { Collection } from "./common/Collection.ts";
export type { DataOf } from "./common/DataOf.ts";
export { type DataPath, setValueAt, valueAt } from "./common/dataPaths.ts";
export { displayedTree, setDisplayedTree } from "./common/displayedTree.ts";
export { followDocument } from "./common/followDocument.ts";
export type { Kind } from "./common/Identity.ts";
export * from "./common/identities.ts";
export { ModelNode } from "./common/ModelNode.ts";
export { modelNodeRegistry } from "./common/ModelNodeRegistry.ts";
export type { ModelRoot } from "./common/ModelRoot.ts";
export { ModelLeafNode, ModelTreeNode } from "./common/ModelTreeNode.ts";
export { lookNow } from "./common/modelClock.ts";
export { findNodeType } from "./common/nodeTypes.ts";
export { compareNodes, comparePositions, findCommonParent, type NodePosition, Ordering } from "./common/order.ts";
export type { Snapshot, SnapshotOptions } from "./common/SnapshotOptions.ts";
export { findAncestor, nextInDocument, nodesBetween } from "./common/walk.ts";
export { ZizoveModel } from "./common/ZizoveModel.ts";
export { CommentNode } from "./model/comments/CommentNode.ts";
export { CommentRange, CommentRangeEnd } from "./model/comments/CommentRange.ts";
export { commentContentToPlainText } from "./model/comments/commentContentToPlainText.ts";
export { threadOf } from "./model/comments/commentElements.ts";
export { commentRichTextParagraphs, commentRichTextRuns } from "./model/comments/commentRichText.ts";
export { DocComments } from "./model/comments/DocComments.ts";
export { RevisionCommentAnswerNode } from "./model/comments/RevisionCommentAnswerNode.ts";
export { type CommentTextRun, RevisionCommentNode } from "./model/comments/RevisionCommentNode.ts";
export { DocBackground } from "./model/document/DocBackground.ts";
export { DocumentNode } from "./model/document/DocumentNode.ts";
export { DocumentSettings } from "./model/document/DocumentSettings.ts";
export { isReadOnlyStory } from "./model/document/isReadOnlyStory.ts";
export { buildStyleGraph, type StyleDefinition } from "./model/documentStyles/buildStyleGraph.ts";
export { builtinDefaultStyles } from "./model/documentStyles/builtinDefaultStyles.ts";
export { DocGlobalStyles } from "./model/documentStyles/DocGlobalStyles.ts";
export { DocLatentStyles } from "./model/documentStyles/DocLatentStyles.ts";
export { LatentStyle } from "./model/documentStyles/LatentStyle.ts";
export { StyleClass, type StyleKind } from "./model/documentStyles/StyleClass.ts";
export {
  NumberingStyleClass,
  ParagraphStyleClass,
  TableStyleClass,
  TextStyleClass,
} from "./model/documentStyles/styleClasses.ts";
export { readStylesPart, writeStylesPart } from "./model/documentStyles/stylesPart.ts";
export { getTocLevelStyle, type TocStyleSetName, tocStyleSet } from "./model/documentStyles/tocStyles.ts";
export { AnchorDrawingNode, type AnchorPosition } from "./model/drawings/AnchorDrawingNode.ts";
export {
  AnchorWrapNoneSettings,
  type AnchorWrapSettings,
  AnchorWrapSquareSettings,
  AnchorWrapTopAndBottomSettings,
} from "./model/drawings/AnchorWrapSettings.ts";
export { anchorFeatures } from "./model/drawings/anchorFeatures.ts";
export { AssetEmbedded } from "./model/drawings/assets/AssetEmbedded.ts";
export { AssetRef } from "./model/drawings/assets/AssetRef.ts";
export { DrawingIds } from "./model/drawings/DrawingIds.ts";
export { InlineDrawingNode } from "./model/drawings/InlineDrawingNode.ts";
export type { PictureTile } from "./model/drawings/PictureMixin.ts";
export { BasedPictureNode, IgnoredTreePictureNode, TreePictureNode } from "./model/drawings/pictureNodes.ts";
export { ComplexFieldEnd } from "./model/fields/ComplexFieldEnd.ts";
export { ComplexFieldHyperlink } from "./model/fields/ComplexFieldHyperlink.ts";
export { ComputedField, type NumberedPage } from "./model/fields/ComputedField.ts";
export { createFieldContext, pageNumberStyleOf } from "./model/fields/createFieldContext.ts";
export { type InstructionEvaluationEvent, instructionEvaluationEvents } from "./model/fields/createFieldEvaluator.ts";
export { evaluateInstruction, type FieldEvaluation } from "./model/fields/evaluateInstruction.ts";
export {
  type BookmarkPageLookup,
  defaultFieldContext,
  type FieldContext,
  type FieldValue,
  type PageNumberStyle,
  type ReferencedPage,
} from "./model/fields/FieldContext.ts";
export { FieldLexer } from "./model/fields/FieldLexer.ts";
export { FieldLockNode } from "./model/fields/FieldLockNode.ts";
export { FieldNotEvaluatedError } from "./model/fields/FieldNotEvaluatedError.ts";
export type {
  BlockResult,
  FieldResultContent,
  InlineResult,
  ParagraphOperation,
  ResultInline,
  ResultParagraph,
} from "./model/fields/FieldResultContent.ts";
export { formatPageNumber, formatReferencedPage } from "./model/fields/formatPageNumber.ts";
export {
  buildHyperlinkInstruction,
  type HyperlinkInstruction,
  readHyperlinkInstruction,
} from "./model/fields/hyperlinkInstruction.ts";
export { nextPageNumber } from "./model/fields/nextPageNumber.ts";
export { PageNumber } from "./model/fields/PageNumber.ts";
export { PageReference } from "./model/fields/PageReference.ts";
export { buildPageReferenceInstruction } from "./model/fields/pageReferenceInstruction.ts";
export { parseInstruction } from "./model/fields/parseInstruction.ts";
export { TocNode } from "./model/fields/TocNode.ts";
export { type LevelRange, readLevelRange } from "./model/fields/toc/readTocOptions.ts";
export {
  buildTocInstruction,
  parseTocFieldCode,
  type TocFieldCode,
  type TocFieldCodeSwitch,
} from "./model/fields/toc/tocFieldCode.ts";
export { UnsupportedComplexField } from "./model/fields/UnsupportedComplexField.ts";
export { FigureNode, isInHeaderOrFooter, ShapeNode } from "./model/figures/FigureNode.ts";
export type { Geometry } from "./model/figures/geometries.ts";
export { pictureOutline } from "./model/figures/pictureOutline.ts";
export type { Outline, Shape, TextBox } from "./model/figures/Shape.ts";
export { resolveShapeColor, type ShapeColor } from "./model/figures/ShapeColor.ts";
export { type CharacterStyles, FontString } from "./model/fonts/FontString.ts";
export {
  MathNode,
  OMathAccentNode,
  OMathBarNode,
  OMathBoxNode,
  OMathDelimiterNode,
  OMathElementNode,
  OMathEqArrayNode,
  OMathFractionNode,
  OMathGroupCharNode,
  OMathMatrixNode,
  OMathMatrixRowNode,
  OMathNode,
  OMathParaNode,
  OMathPhantomNode,
  OMathRadicalNode,
  OMathScriptNode,
  OMathTextNode,
} from "./model/formulas/mathNodes.ts";
export { BookmarkEndNode } from "./model/inline/BookmarkEndNode.ts";
export { BookmarkNode } from "./model/inline/BookmarkNode.ts";
export { BreakNode, type BreakType } from "./model/inline/BreakNode.ts";
export { findRenderStyleWith } from "./model/inline/findRenderStyle.ts";
export { isFormula, isShownRaw } from "./model/inline/isShownRaw.ts";
export { NoBreakHyphenNode } from "./model/inline/NoBreakHyphenNode.ts";
export { nextNonEmptySibling, prevNonEmptySibling } from "./model/inline/nonEmptySiblings.ts";
export { SoftHyphenNode } from "./model/inline/SoftHyphenNode.ts";
export { SpecialCharacterNode } from "./model/inline/SpecialCharacterNode.ts";
export type { SpellingError, SpellingErrorEntry } from "./model/inline/SpellingError.ts";
export { TabNode } from "./model/inline/TabNode.ts";
export { TextNode } from "./model/inline/TextNode.ts";
export { isTextNodeBase, TextNodeBase } from "./model/inline/TextNodeBase.ts";
export { UnsupportedRunChild } from "./model/inline/UnsupportedRunChild.ts";
export { UnsupportedTreeNode } from "./model/inline/UnsupportedTreeNode.ts";
export { LocalRootNode } from "./model/localRoots/LocalRootNode.ts";
export { NoteNode, NotesNode } from "./model/notes/NotesNode.ts";
export {
  isMarkInNote,
  type NoteKind,
  type NoteNumbering,
  type NoteReference,
  readNoteNumbering,
  readNoteReference,
} from "./model/notes/noteReferences.ts";
export { AbstractNumbering } from "./model/numbering/AbstractNumbering.ts";
export { AbstractNumberingLevel } from "./model/numbering/AbstractNumberingLevel.ts";
export { DocNumbering } from "./model/numbering/DocNumbering.ts";
export { formatNumber } from "./model/numbering/formatNumber.ts";
export { Numbering } from "./model/numbering/Numbering.ts";
export { NumberingBulletPicture } from "./model/numbering/NumberingBulletPicture.ts";
export { NumberingNode } from "./model/numbering/NumberingNode.ts";
export {
  SpellingErrorIgnoreRange,
  SpellingErrorIgnoreRangeEnd,
} from "./model/observations/SpellingErrorIgnoreRange.ts";
export { isAddedParagraph, onlyMarksPlace } from "./model/paragraphs/endWithParagraph.ts";
export { ParagraphGlyphNode } from "./model/paragraphs/ParagraphGlyphNode.ts";
export { ParagraphNode } from "./model/paragraphs/ParagraphNode.ts";
export { type BorderLine, BorderStyle } from "./model/properties/BorderStyle.ts";
export { Color } from "./model/properties/Color.ts";
export { Font } from "./model/properties/Font.ts";
export { NumberingProps } from "./model/properties/NumberingProps.ts";
export { PageBorderStyle } from "./model/properties/PageBorderStyle.ts";
export { ParagraphBorders } from "./model/properties/ParagraphBorders.ts";
export { ParagraphFrameProps } from "./model/properties/ParagraphFrameProps.ts";
export {
  type Indentation,
  type ParagraphSpacing,
  ParagraphStylingProps,
} from "./model/properties/ParagraphStylingProps.ts";
export { type Language, RunStylingProps } from "./model/properties/RunStylingProps.ts";
export { ShadingStyle } from "./model/properties/ShadingStyle.ts";
export { TableBorders } from "./model/properties/TableBorders.ts";
export { TableCellBorders } from "./model/properties/TableCellBorders.ts";
export { TableCellMargins } from "./model/properties/TableCellMargins.ts";
export { TableCellStylingProps } from "./model/properties/TableCellStylingProps.ts";
export { TableNodeLook } from "./model/properties/TableNodeLook.ts";
export { type RowHeight, TableRowStylingProps } from "./model/properties/TableRowStylingProps.ts";
export { TableStyleMask, tableStyleFlags } from "./model/properties/TableStyleMask.ts";
export { TableStylingProps } from "./model/properties/TableStylingProps.ts";
export { TableWidthProp } from "./model/properties/TableWidthProp.ts";
export type { TabStop } from "./model/properties/TabStop.ts";
export { UnderlineStyle } from "./model/properties/UnderlineStyle.ts";
export { DocRelationships } from "./model/relationships/DocRelationships.ts";
export { Relationship } from "./model/relationships/Relationship.ts";
export { RootRelationships } from "./model/relationships/RootRelationships.ts";
export { hasVisibleContent } from "./model/revisedTree/joinedParagraphs.ts";
export { showRevisedTree } from "./model/revisedTree/showRevisedTree.ts";
export {
  changedValues,
  cloneWithAppliedChangeRevision,
  valueWithAppliedChange,
} from "./model/revisions/appliedChange.ts";
export { ChangeRevisionNode } from "./model/revisions/ChangeRevisionNode.ts";
export { DocumentRevisions } from "./model/revisions/DocumentRevisions.ts";
export { isHiddenByRevision } from "./model/revisions/isHiddenByRevision.ts";
export {
  isSameAuthor,
  isSameRevision,
  type RevisionAuthor,
  structuralRevisionsOf,
} from "./model/revisions/isSameRevision.ts";
export { RevisionDisplayMode } from "./model/revisions/RevisionDisplayMode.ts";
export { RevisionNode } from "./model/revisions/RevisionNode.ts";
export { revisionableFieldsOf } from "./model/revisions/revisionable.ts";
export { type RevisionDiff, resetMarker, toRevisionDiff } from "./model/revisions/revisionDiff.ts";
export { DelRevisionNode, InsRevisionNode } from "./model/revisions/revisionNodes.ts";
export {
  findHeaderFooterOwner,
  headerFooterKindOf,
  headerFooterKinds,
  headerFooterRootOrder,
  isHeaderFooterNode,
  pageKinds,
} from "./model/sections/headerFooterNodeUtils.ts";
export { unsupportedBefore } from "./model/sections/readSection.ts";
export { SectionBorders } from "./model/sections/SectionBorders.ts";
export { type SectionColumn, SectionColumns } from "./model/sections/SectionColumns.ts";
export { SectionFooterNode } from "./model/sections/SectionFooterNode.ts";
export { SectionHeaderNode } from "./model/sections/SectionHeaderNode.ts";
export { SectionMargins } from "./model/sections/SectionMargins.ts";
export {
  type AutofitOptions,
  type HeaderFooterKind,
  type LineNumbering,
  type PageNumbering,
  SectionNode,
} from "./model/sections/SectionNode.ts";
export { type PageKind, SectionReference } from "./model/sections/SectionReference.ts";
export { SectionSize } from "./model/sections/SectionSize.ts";
export { ownRunProps } from "./model/styles/ownRunProps.ts";
export { DocumentStyles, NumberingStyles, ParagraphStyles } from "./model/styles/ParagraphStyles.ts";
export { ParagraphTreeStyle } from "./model/styles/ParagraphTreeStyle.ts";
export { peekOwnStyles } from "./model/styles/peekOwnStyles.ts";
export { RunTreeStyle } from "./model/styles/RunTreeStyle.ts";
export { StyleRecord } from "./model/styles/StyleRecord.ts";
export { TableCellStyles } from "./model/styles/TableCellStyles.ts";
export { TableCellTreeStyle } from "./model/styles/TableCellTreeStyle.ts";
export { TableClassStyles } from "./model/styles/TableClassStyles.ts";
export { TableInlineNodeStyles } from "./model/styles/TableInlineNodeStyles.ts";
export { TableRowStyles } from "./model/styles/TableRowStyles.ts";
export { TableRowTreeStyle } from "./model/styles/TableRowTreeStyle.ts";
export { TableStyles } from "./model/styles/TableStyles.ts";
export { TableTreeStyle } from "./model/styles/TableTreeStyle.ts";
export { TextStyles } from "./model/styles/TextStyles.ts";
export { TreeBaseStyle } from "./model/styles/TreeBaseStyle.ts";
export { CellEdge } from "./model/tables/CellEdge.ts";
export { calcGridWithAppliedRevisions, type TableGrids } from "./model/tables/calcGridWithAppliedRevisions.ts";
export type { EffectiveCellMeta } from "./model/tables/EffectiveCellMeta.ts";
export { firstColumnOf } from "./model/tables/firstColumnOf.ts";
export { TableCellNode } from "./model/tables/TableCellNode.ts";
export type { CellBorders, CellMargins } from "./model/tables/TableDisplay.ts";
export { TableNode, type TablePosition } from "./model/tables/TableNode.ts";
export type { TableNodeMeta } from "./model/tables/TableNodeMeta.ts";
export { TableRowNode } from "./model/tables/TableRowNode.ts";
export { canHoldCursor, findNavigableNeighbour, isCovered } from "./ranges/findNavigableNeighbour.ts";
export { CursorDirection, type CursorLike, MapperCursor } from "./ranges/MapperCursor.ts";
export { MapperCursorWithEdges } from "./ranges/MapperCursorWithEdges.ts";
export { NodeRange } from "./ranges/NodeRange.ts";
export { arrangeCursors, Range, RangeMode } from "./ranges/Range.ts";
export { RangeSet } from "./ranges/RangeSet.ts";
export { backwardWalker, forwardWalker } from "./ranges/treeWalker.ts";
export type { ExportOptions } from "./transforms/contexts/ExportContext.ts";
export type { ImportOptions } from "./transforms/contexts/ImportContext.ts";
export { importTextDocument } from "./transforms/importTextDocument.ts";
export { TextDocumentStructure } from "./transforms/TextDocumentStructure.ts";
export { type VisitOptions, Visitor, type VisitTarget } from "./visitor/Visitor.ts";
export { VisitorKind } from "./visitor/VisitorKind.ts";
export type { Handler, VisitControls, VisitMeta } from "./visitor/Walk.ts";
