import { logger } from "@zorvy/signals";
import type { Typed, TypedElement } from "@zorvy/xsd-types";
import { TextIdentity } from "../../../common/identities.ts";
import type { ModelTreeNode } from "../../../common/ModelTreeNode.ts";
import type { Snapshot } from "../../../common/SnapshotOptions.ts";
import { nodesBetween } from "../../../common/walk.ts";
import type { ImportContext } from "../../../transforms/contexts/ImportContext.ts";
import { TextNode } from "../../inline/TextNode.ts";
import { readRunStyles } from "../../paragraphs/readRun.ts";
import { ComplexFieldEnd } from "../ComplexFieldEnd.ts";
import { ComplexFieldHyperlink } from "../ComplexFieldHyperlink.ts";
import type { FieldLockNode } from "../FieldLockNode.ts";
import { type HyperlinkInstruction, readHyperlinkInstruction } from "../hyperlinkInstruction.ts";
import { PageNumber } from "../PageNumber.ts";
import { PageReference } from "../PageReference.ts";
import { readPageReferenceInstruction } from "../pageReferenceInstruction.ts";
import { TocNode } from "../TocNode.ts";
import { UnsupportedComplexField } from "../UnsupportedComplexField.ts";
import type { FieldMark } from "./extractFieldMarks.ts";
import { type InstructionFromFile, readInstruction } from "./readInstruction.ts";
import { wrapTocInContentControl } from "./tocTagsOf.ts";

/** Reads a field marker that has been moved out of its run. */
export function readFieldMark(
  mark: FieldMark,
  paragraph: ModelTreeNode,
  context: ImportContext,
): ModelTreeNode | undefined {
  const { complexFieldsStack } = context;
  if (mark.fldCharType === "end") {
    const end = new ComplexFieldEnd(mark._id);
    end.unsupported = { __runs: mark.__runs };
    return complexFieldsStack.open(end);
  }
  const end = complexFieldsStack.close();
  if (!end || mark.__isCutOff) {
    keepRaw(mark.__runs, paragraph, context);
    return undefined;
  }
  checkInstructionTags(mark.__runs, !!context.revisionsBuilder.del);
  const field = makeField(readInstruction(mark.__runs), mark._id, context).endWith(end);
  field.fldLock = mark.fldLock as boolean | undefined;
  field.dirty = mark.dirty as boolean | undefined;
  field.unsupported = { __runs: mark.__runs };
  ensureFieldResultText(field, mark.__runs, paragraph, context);
  if (context.options.wrapTocInSdt && field instanceof TocNode) wrapTocInContentControl(paragraph, end.parent!);
  return field;
}

/** Logs instructions whose tag doesn't match whether they are deleted. They are read nevertheless. */
function checkInstructionTags(elements: readonly TypedElement[], isDeleted: boolean): void {
  for (const { __tag, children } of elements) {
    if (__tag === "instrText" && isDeleted) logger.warn("found instrText nested in del tag", "transformator");
    else if (__tag === "delInstrText" && !isDeleted) {
      logger.warn("found delInstrText not nested in del tag", "transformator");
    } else if (children) checkInstructionTags(children, isDeleted || __tag === "del");
  }
}

/**
 * Adds an empty text node to the result of a page number without text, because displaying and updating the number
 * requires one. It has the formatting of the field's `runs`. The result is everything in the paragraph before the end
 * marker, because text is read backwards.
 */
function ensureFieldResultText(
  field: FieldLockNode,
  runs: readonly TypedElement[],
  paragraph: ModelTreeNode,
  context: ImportContext,
): void {
  const { end } = field;
  if (!(field instanceof PageNumber || field instanceof PageReference) || end.parent !== paragraph) return;
  for (const node of nodesBetween(paragraph.head!, end)) if (TextIdentity.is(node)) return;
  const text = new TextNode();
  text.prependToTarget(end);
  context.revisionsBuilder.markWithCurrentRunRevisions(text);
  const rPr = runs.find((run) => run.rPr)?.rPr as TypedElement | undefined;
  if (rPr) readRunStyles(text, rPr, context.revisionsBuilder.ins, context);
}

/** Keeps the instruction of an incomplete field as unsupported content. Its result becomes ordinary text. */
function keepRaw(runs: readonly TypedElement[], paragraph: ModelTreeNode, context: ImportContext): void {
  for (const run of runs.toReversed()) {
    const node = context.keep(run);
    paragraph.prepend(node);
    context.revisionsBuilder.markWithCurrentRunRevisions(node);
  }
}

/** Reads a field that is stored as a single element around its result. */
export function readSimpleField(
  element: Typed<"w:CT_SimpleField">,
  paragraph: ModelTreeNode,
  context: ImportContext,
): FieldLockNode {
  const { instr = "", fldLock, dirty } = element;
  const field = makeField({ pieces: [instr], hasFields: false }, undefined, context);
  field.fldLock = fldLock;
  field.dirty = dirty;
  readAround(field, element, paragraph, context);
  ensureFieldResultText(field, element.children, paragraph, context);
  return field;
}

export function readHyperlink(
  element: Typed<"w:CT_Hyperlink">,
  paragraph: ModelTreeNode,
  context: ImportContext,
): ComplexFieldHyperlink {
  const { id, anchor, tooltip, tgtFrame, docLocation, history } = element;
  const link = ComplexFieldHyperlink.new({ id, anchor, tooltip, tgtFrame, docLocation, history });
  return readAround(link, element, paragraph, context);
}

/** Reads the content of an element, and inserts it with the end marker of the field at the start of the paragraph. */
function readAround<Field extends FieldLockNode>(
  field: Field,
  { children, ...element }: TypedElement,
  paragraph: ModelTreeNode,
  context: ImportContext,
): Field {
  field.unsupported = { __element: element };
  paragraph.prepend(field.end);
  context.revisionsBuilder.markWithCurrentRunRevisions(field.end);
  context.readInlines(children ?? [], paragraph);
  return field;
}

const CONTENTS = /^\s*TOC(\s|$)/i;
const PAGE = /^\s*PAGE(\s*\\\*\s*[^\s\\]+)*\s*$/i;

/** Creates the field for an instruction. An instruction that the program doesn't support is kept unchanged. */
function makeField(
  { pieces, hasFields, change }: InstructionFromFile,
  id: string | undefined,
  context: ImportContext,
): FieldLockNode {
  const text = pieces.join("");
  if (change) {
    const [original, changed] = [change.original, change.changed].map(readHyperlinkInstruction);
    if (original && changed) {
      const link = ComplexFieldHyperlink.new({ _id: id, ...original });
      context.revisionsBuilder.markWithChangeRevision(link, change.revision, targetOf(original), targetOf(changed));
      return link;
    }
  } else if (!hasFields) {
    if (CONTENTS.test(text)) return TocNode.new({ _id: id, _instrText: pieces });
    if (PAGE.test(text)) return PageNumber.new({ _id: id, _instrText: [text.trim()] });
    if (readPageReferenceInstruction(text)) return PageReference.new({ _id: id, _instrText: [text.trim()] });
    const link = readHyperlinkInstruction(text);
    if (link) return ComplexFieldHyperlink.new({ _id: id, ...link });
  }
  context.noteSignificantUnsupported();
  return UnsupportedComplexField.new({ _id: id, instrText: pieces });
}

function targetOf({ link, anchor }: HyperlinkInstruction): Snapshot {
  return { link, anchor };
}
