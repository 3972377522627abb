import type { Task } from "@zorvy/utils";
import type { TypedElement } from "@zorvy/xsd-types";
import type { ModelTreeNode } from "../common/ModelTreeNode.ts";
import { ElementReaders } from "../elements/ElementReaders.ts";
import {
  readCommentRangeEnd,
  readCommentRangeStart,
  readCommentReference,
  writeCommentRange,
  writeCommentRangeEnd,
} from "../model/comments/commentRangeTransforms.ts";
import { drawingToOoxml, readDrawing } from "../model/drawings/drawingTransforms.ts";
import { readFieldMark, readHyperlink, readSimpleField } from "../model/fields/transforms/readFields.ts";
import { complexFieldEndToOoxml, complexFieldToOoxml } from "../model/fields/transforms/writeFields.ts";
import {
  readBookmarkEnd,
  readBookmarkStart,
  writeBookmark,
  writeBookmarkEnd,
  writeIgnoreRange,
  writeIgnoreRangeEnd,
} from "../model/inline/bookmarkTransforms.ts";
import { readBreak, writeBreak } from "../model/inline/breakTransforms.ts";
import { readInlineWrapper } from "../model/inline/inlineWrappers.ts";
import {
  hyphenWriter,
  readHyphen,
  readPositionalTab,
  readSym,
  readTab,
  readText,
  writeSym,
  writeTab,
  writeText,
} from "../model/inline/textTransforms.ts";
import { dropLastRenderedPageBreak, readProofingMark } from "../model/paragraphs/proofingMarks.ts";
import { readParagraph } from "../model/paragraphs/readParagraph.ts";
import { readRun } from "../model/paragraphs/readRun.ts";
import { writeParagraph } from "../model/paragraphs/writeParagraph.ts";
import { readMoveEnd, readMoveStart, readRevisedRuns } from "../model/revisions/readRevisedRuns.ts";
import { readTable } from "../model/tables/readTable.ts";
import { writeTable } from "../model/tables/writeTable.ts";
import type { ExportContext } from "./contexts/ExportContext.ts";
import type { ImportContext } from "./contexts/ImportContext.ts";
import {
  readBlockEquation,
  readEmbeddedDocument,
  writeUnsupportedNode,
  writeUnsupportedRunChild,
} from "./unsupportedTransforms.ts";

/** The elements of a node, or `undefined` for a node that isn't saved. */
export type WrittenElements = TypedElement | TypedElement[] | undefined;

/**
 * Maps each element to the function that reads it, and each node type to the function that writes it. Elements that are
 * missing here are kept and saved unchanged.
 *
 * A reader returns the node that it has created. If the node must already be in the tree while it is read, the reader
 * inserts it at the start of the parent itself, and returns `undefined`. Readers and writers of blocks may be tasks.
 */
type Reader<Result> = (element: any, parent: ModelTreeNode, context: ImportContext) => Result;
type Writer<Result> = (node: any, context: ExportContext) => Result;
type Writers<Result> = { readonly [nodeType: string]: Writer<Result> | undefined };

/** Start and end markers of ranges, which can be siblings of paragraphs or of runs. */
const markReaders = {
  "w:CT_Bookmark bookmarkStart": readBookmarkStart,
  "w:CT_MarkupRange bookmarkEnd": readBookmarkEnd,
  "w:CT_MarkupRange commentRangeStart": readCommentRangeStart,
  "w:CT_MarkupRange commentRangeEnd": readCommentRangeEnd,
  "w:CT_MoveBookmark moveFromRangeStart": readMoveStart,
  "w:CT_MoveBookmark moveToRangeStart": readMoveStart,
  "w:CT_MarkupRange moveFromRangeEnd": readMoveEnd,
  "w:CT_MarkupRange moveToRangeEnd": readMoveEnd,
};

/** Paragraphs and their siblings. */
export const blockReaders = new ElementReaders<Reader<ModelTreeNode | Task<void> | void>>({
  "w:CT_P p": readParagraph,
  "w:CT_Tbl tbl": readTable,
  "m:CT_OMath oMath": readBlockEquation,
  "m:CT_OMathPara oMathPara": readBlockEquation,
  "w:CT_AltChunk altChunk": readEmbeddedDocument,
  ...markReaders,
});

export const blockWriters: Writers<WrittenElements | Task<WrittenElements>> = {
  ParagraphNode: writeParagraph,
  TableNode: writeTable,
  BookmarkNode: writeBookmark,
  BookmarkEndNode: writeBookmarkEnd,
  UnsupportedTreeNode: writeUnsupportedNode,
};

/** Runs and their siblings. */
export const inlineReaders = new ElementReaders<Reader<ModelTreeNode | void>>({
  "w:CT_R r": readRun,
  "w:CT_ProofErr proofErr": readProofingMark,
  "w:CT_RunTrackChange ins": readRevisedRuns,
  "w:CT_RunTrackChange del": readRevisedRuns,
  "w:CT_RunTrackChange moveTo": readRevisedRuns,
  "w:CT_RunTrackChange moveFrom": readRevisedRuns,
  ...markReaders,
  "w:CT_FldChar fldChar": readFieldMark,
  "w:CT_SimpleField fldSimple": readSimpleField,
  "w:CT_Hyperlink hyperlink": readHyperlink,
  "w:CT_SdtRun sdt": readInlineWrapper,
  "w:CT_SmartTagRun smartTag": readInlineWrapper,
  "w:CT_CustomXmlRun customXml": readInlineWrapper,
  "w:CT_DirContentRun dir": readInlineWrapper,
  "w:CT_BdoContentRun bdo": readInlineWrapper,
});

export const inlineWriters: Writers<WrittenElements> = {
  CommentRange: writeCommentRange,
  CommentRangeEnd: writeCommentRangeEnd,
  SpellingErrorIgnoreRange: writeIgnoreRange,
  SpellingErrorIgnoreRangeEnd: writeIgnoreRangeEnd,
  BookmarkNode: writeBookmark,
  BookmarkEndNode: writeBookmarkEnd,
  UnsupportedTreeNode: writeUnsupportedNode,
  OMathParaNode: writeUnsupportedNode,
  ComplexFieldHyperlink: complexFieldToOoxml,
  ComputedField: complexFieldToOoxml,
  PageNumber: complexFieldToOoxml,
  PageReference: complexFieldToOoxml,
  TocNode: complexFieldToOoxml,
  UnsupportedComplexField: complexFieldToOoxml,
  ComplexFieldEnd: complexFieldEndToOoxml,
};

/** The children of runs. Their nodes get the formatting of the run, and each node is written as a run of its own. */
export const runChildReaders = new ElementReaders<Reader<ModelTreeNode | ModelTreeNode[] | undefined>>({
  "w:CT_Text t": readText,
  "w:CT_Text delText": readText,
  "w:CT_Empty tab": readTab,
  "w:CT_PTab ptab": readPositionalTab,
  "w:CT_Br br": readBreak,
  "w:CT_Empty cr": readBreak,
  "w:CT_Empty softHyphen": readHyphen,
  "w:CT_Empty noBreakHyphen": readHyphen,
  "w:CT_Sym sym": readSym,
  "w:CT_Empty lastRenderedPageBreak": dropLastRenderedPageBreak,
  "w:CT_Drawing drawing": readDrawing,
  "w:CT_Markup commentReference": readCommentReference,
});

export const runChildWriters: Writers<TypedElement | undefined> = {
  TextNode: writeText,
  TabNode: writeTab,
  BreakNode: writeBreak,
  SoftHyphenNode: hyphenWriter("softHyphen"),
  NoBreakHyphenNode: hyphenWriter("noBreakHyphen"),
  SpecialCharacterNode: writeSym,
  TreePictureNode: drawingToOoxml,
  IgnoredTreePictureNode: drawingToOoxml,
  UnsupportedRunChild: writeUnsupportedRunChild,
};
