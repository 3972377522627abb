/*
 * Turns a paragraph node back into file elements. Its inline nodes are written in order into
 * `children`, with proofing marks and discussion nodes between them, and an embedded document
 * closes the part collected so far and follows it as a sibling. Each part passes through
 * `writeElement`, which nests field content and writes the properties, including those of the
 * paragraph mark. The result can therefore hold several elements for one node.
 */
import type { TypedElement } from "@zorvy/xsd-types";
import type { Snapshot } from "../../common/SnapshotOptions.ts";
import { savedIdOf } from "../../elements/savedIdOf.ts";
import type { ExportContext } from "../../transforms/contexts/ExportContext.ts";
import type { WrittenElements } from "../../transforms/elementTransforms.ts";
import { isEmbeddedDocument } from "../figures/embeddedDocuments.ts";
import { fillInlineWrappers } from "../inline/inlineWrappers.ts";
import { exportParagraphProperties } from "../properties/paragraphProperties.ts";
import { ChangeTracker } from "../revisions/ChangeTracker.ts";
import { revisionsToWrite, writePropertyChange, writeRevisionMark } from "../revisions/revisionElements.ts";
import { peekOwnStyles } from "../styles/peekOwnStyles.ts";
import type { ParagraphNode } from "./ParagraphNode.ts";
import { proofingMarksBefore } from "./proofingMarks.ts";
import { findWrappedBlock } from "./wrappedBlocks.ts";
import { writeRunStyles } from "./writeRun.ts";

/** Writes a paragraph. Splits it at embedded documents, which can only be between paragraphs in files. */
export function writeParagraph(paragraph: ParagraphNode, context: ExportContext): WrittenElements {
  const block = findWrappedBlock(paragraph);
  // Text must always end with a paragraph.
  if (block && !paragraph.isLastInParent) return context.writeInline(block);
  const written: TypedElement[] = [];
  let children: TypedElement[] = [];
  let tracker = new ChangeTracker(context);
  const { tail } = paragraph;
  const { revisionCommentsTransformer: discussions, commentsTransformer } = context;
  const { getCommentId } = commentsTransformer;
  const hasDiscussions = discussions.hasAnchors;
  if (hasDiscussions) children.push(...discussions.getParagraphStartNodes(paragraph, getCommentId));
  for (let node = paragraph.head!.nextSibling!; node !== tail; node = node.nextSibling!) {
    if (hasDiscussions) tracker.appendBetween(discussions.getBeforeNodeNodes(node, getCommentId), children);
    const element = context.writeInline(node);
    // Marks are appended before the check for a missing element, so they survive when their node
    // writes nothing.
    const marks = proofingMarksBefore(node);
    if (marks.length) tracker.append(node, [...marks], children);
    if (!element) continue;
    if (Array.isArray(element) || !isEmbeddedDocument(element)) {
      tracker.append(node, element, children);
      continue;
    }
    // Earlier parts go without `paraId`, `textId` and `_id`, so that no two parts share them.
    // Text, a document and more text give paragraph, document, paragraph, and only the final
    // paragraph has the ids.
    const { paraId, textId, ...kept } = paragraph.unsupported;
    if (children.length) written.push(writeElement(paragraph, kept, children, context));
    written.push(element);
    [children, tracker] = [[], new ChangeTracker(context)];
  }
  children.push(...proofingMarksBefore(paragraph.glyphNode));
  if (hasDiscussions) children.push(...discussions.getParagraphEndNodes(paragraph, getCommentId));
  // After a document, an empty rest is dropped unless the parent would then end without a
  // paragraph. An empty paragraph that wasn't split has nothing in `written` and is still saved.
  if (children.length || !written.length || paragraph.isLastInParent) {
    const own = { ...paragraph.unsupported, _id: savedIdOf(paragraph) };
    written.push(writeElement(paragraph, own, children, context));
  }
  return written;
}

function writeElement(
  paragraph: ParagraphNode,
  attributes: Snapshot,
  children: TypedElement[],
  context: ExportContext,
): TypedElement {
  // The attributes are spread first, so stored members can't replace the ones set here.
  return {
    ...attributes,
    __type: "w:CT_P",
    __tag: "p",
    pPr: writeProperties(paragraph, context),
    children: fillInlineWrappers(fillFieldElements(children), context.boundData),
  };
}

function writeProperties(paragraph: ParagraphNode, context: ExportContext): TypedElement | undefined {
  const ownStyles = peekOwnStyles(paragraph);
  const { change } = revisionsToWrite(ownStyles);
  const own = ownStyles?.pPr;
  const mark = writeMark(paragraph, context);
  // With a tracked change, the own styles are the formatting before it, so they go into
  // `pPrChange` while `change.result` supplies the current properties.
  const pPr = change ? change.result.pPr : own;
  if (!pPr && !change && !mark) return undefined;
  const element: TypedElement = pPr ? exportParagraphProperties(pPr, "w:CT_PPr") : { __type: "w:CT_PPr", __tag: "pPr" };
  if (mark) element.rPr = mark;
  if (change) {
    const previous = own ? exportParagraphProperties(own, "w:CT_PPrBase") : { __type: "w:CT_PPrBase", __tag: "pPr" };
    element.pPrChange = writePropertyChange(change, "pPr", previous, context);
  }
  return element;
}

/** Writes the formatting and the revisions of the paragraph mark. */
function writeMark({ glyphNode: mark, parent }: ParagraphNode, context: ExportContext): TypedElement | undefined {
  const properties = writeRunStyles(mark, "w:CT_ParaRPr", context);
  const { ins, del } = revisionsToWrite(mark.isSectionSplitter() ? parent!.tail : mark);
  const asRead: Snapshot | undefined = mark.unsupported.__marks;
  const revisions = [ins, del]
    .filter((revision) => revision !== undefined)
    .map((revision) => writeRevisionMark(revision, context));
  // Revisions that `readMark` kept without registering them are only used when the model has none
  // for this mark. They get new ids but otherwise stay as read.
  if (!revisions.length && asRead) {
    for (const element of [asRead.ins, asRead.del]) {
      if (element) revisions.push({ ...element, id: context.revisionsTransformer.nextId() });
    }
  }
  if (!revisions.length) return properties;
  const element: TypedElement = properties ?? { __type: "w:CT_ParaRPr", __tag: "rPr", children: [] };
  for (const revision of revisions) element[revision.__tag!] = revision;
  return element;
}

/** Moves the content of links and simple fields into their elements. */
function fillFieldElements(elements: TypedElement[]): TypedElement[] {
  if (!elements.some(({ __ends }) => __ends)) return elements;
  const filled: TypedElement[] = [];
  const open: TypedElement[] = [];
  for (const element of elements) {
    if (element.__ends) {
      // An end closes its element and everything opened inside it that is still open. For begin 1,
      // text, end 1, more text, the first text lands in the children of element 1 and the second
      // beside it. An end without an open beginning, as can happen after a split, is skipped.
      const index = open.findLastIndex(({ __begins }) => __begins === element.__ends);
      if (index >= 0) open.length = index;
      continue;
    }
    (open.at(-1)?.children ?? filled).push(element);
    if (element.__begins) open.push(element);
  }
  return filled;
}
