import { visitRelationshipUsages } from "@zorvy/core-contracts";
import { metrics } from "@zorvy/signals";
import type { TypedElement } from "@zorvy/xsd-types";
import { savedIdOf } from "../elements/savedIdOf.ts";
import { findUnsupportedCommentMarks, removeStrayCommentMarks } from "../model/comments/unsupportedCommentMarks.ts";
import { readFigure } from "../model/figures/readFigure.ts";
import { hasWrapperMarker } from "../model/inline/inlineWrappers.ts";
import { UnsupportedRunChild } from "../model/inline/UnsupportedRunChild.ts";
import { UnsupportedTreeNode } from "../model/inline/UnsupportedTreeNode.ts";
import type { ParagraphNode } from "../model/paragraphs/ParagraphNode.ts";
import { wrapBlockInParagraph } from "../model/paragraphs/wrappedBlocks.ts";
import type { ExportContext } from "./contexts/ExportContext.ts";
import type { ImportContext } from "./contexts/ImportContext.ts";

const significantTags = new Set(["sdt", "pict", "footnoteReference", "endnoteReference", "oMath", "oMathPara"]);

/** Stores an element without a node type of its own, including its content. */
export function readUnsupportedNode(element: TypedElement, _: unknown, context: ImportContext): UnsupportedTreeNode {
  return keep(element, new UnsupportedTreeNode(element._id), context);
}

/** Stores an equation between paragraphs, in a paragraph of its own. */
export function readBlockEquation(element: TypedElement, parent: unknown, context: ImportContext): ParagraphNode {
  return wrapBlockInParagraph(readUnsupportedNode(element, parent, context));
}

/** Stores an embedded document, in a paragraph of its own where a box represents it. */
export function readEmbeddedDocument(element: TypedElement, parent: unknown, context: ImportContext): ParagraphNode {
  return wrapBlockInParagraph(readUnsupportedRunChild(element, parent, context));
}

/** Stores an element of a run without a node type of its own, with the formatting of the run. */
export function readUnsupportedRunChild(element: TypedElement, _: unknown, context: ImportContext) {
  const node = keep(element, new UnsupportedRunChild(element._id), context);
  node.figure = readFigure(element, context);
  return node;
}

function keep<Node extends UnsupportedTreeNode>(element: TypedElement, node: Node, context: ImportContext): Node {
  metrics.aggregate("unsupported", element.__type, element.__tag);
  if (significantTags.has(element.__tag!)) context.noteSignificantUnsupported();
  context.refuseIfStrict(`Unsupported ${UnsupportedRunChild.is(node) ? "run child" : "node"}: ${element.__tag}`);
  const { _id, ...unsupported } = element;
  node.unsupported = unsupported;
  const used = new Set<string>();
  visitRelationshipUsages(element, (id) => void used.add(id), context.file.availableRelationshipIds);
  if (used.size) node.usedRelationshipIds = [...used];
  const marks = findUnsupportedCommentMarks(element);
  if (marks.length) node.commentMarks = marks;
  for (const mark of marks) context.commentsBuilder.readRawMark(mark, node);
  return node;
}

/** Returns `undefined` for a node without an element, which another program could have created. */
export function writeUnsupportedNode(node: UnsupportedTreeNode, context: ExportContext): TypedElement | undefined {
  if (!node.unsupported.__tag && !hasWrapperMarker(node.unsupported)) return undefined;
  const { getCommentId } = context.commentsTransformer;
  return {
    ...(node.commentMarks ? removeStrayCommentMarks(node, getCommentId) : node.unsupported),
    _id: savedIdOf(node),
  };
}

/**
 * Like `writeUnsupportedNode`, for an element in a run. A note that was pasted with the element is only numbered and
 * written later.
 */
export function writeUnsupportedRunChild(node: UnsupportedRunChild, context: ExportContext): TypedElement | undefined {
  const element = writeUnsupportedNode(node, context);
  const note = node.ownNote?.firstChild;
  return element && note ? { ...element, id: context.broughtNotes.add(note) } : element;
}
