import type { TypedElement } from "@zorvy/xsd-types";
import { BreakIdentity, ComplexFieldHyperlinkIdentity, TextIdentity } from "../../../common/identities.ts";
import { nodesBetween } from "../../../common/walk.ts";
import { savedIdOf } from "../../../elements/savedIdOf.ts";
import type { ExportContext } from "../../../transforms/contexts/ExportContext.ts";
import { writeRunStyles } from "../../paragraphs/writeRun.ts";
import { revisionsToWrite, revisionTag, writeRunRevisionWrapper } from "../../revisions/revisionElements.ts";
import { DelRevisionNode, InsRevisionNode } from "../../revisions/revisionNodes.ts";
import type { ComplexFieldEnd } from "../ComplexFieldEnd.ts";
import type { FieldLockNode } from "../FieldLockNode.ts";
import { isSameInstruction } from "./isSameInstruction.ts";
import { readInstruction } from "./readInstruction.ts";

/** The tags of text elements within deletions, and elsewhere. */
const deletedTags: Readonly<Record<string, string>> = { instrText: "delInstrText", t: "delText" };
const presentTags: Readonly<Record<string, string>> = { delInstrText: "instrText", delText: "t" };

const revisionTags = new Set(["ins", "del", "moveTo", "moveFrom"]);

/**
 * Writes the start marker of a field with its instruction, unchanged unless it was edited. Returns an empty array for a
 * field without an end marker.
 */
export function complexFieldToOoxml(field: FieldLockNode, context: ExportContext): TypedElement[] {
  if (!field.isAlive) return [];
  const element = fieldElement(field);
  if (element) return [element];
  const read: TypedElement[] | undefined = field.unsupported.__runs;
  const written =
    read && isSameInstruction(field, readInstruction(read))
      ? withNewIds(read, context)
      : writeInstruction(field, context);
  const [first, ...others] = field.ins || field.del ? settled(written, field.del !== undefined) : written;
  const [mark, ...children] = first!.children!;
  const { fldLock, dirty } = field;
  const runs = [{ ...first, children: [{ ...mark, fldLock, dirty, _id: savedIdOf(field) }, ...children] }, ...others];
  // The field has got a result that the file didn't have.
  if (!hasResult(runs) && field.nextSibling !== field.end) runs.push(writeRun(fieldMark("separate"), first!.rPr));
  const tags = field.del && revisionTag(field.del, context) === "del" ? deletedTags : presentTags;
  return runs.map((run) =>
    run.children?.some(({ __tag }) => tags[__tag!]) ? { ...run, children: run.children.map(retag, tags) } : run,
  );
}

/** Assigns new ids to the revisions within an instruction. */
function withNewIds(runs: readonly TypedElement[], { revisionsTransformer }: ExportContext): TypedElement[] {
  return runs.map((run) => (revisionTags.has(run.__tag!) ? { ...run, id: revisionsTransformer.nextId() } : run));
}

/**
 * Removes the revisions within the instruction of a field that was inserted or deleted as a whole, because
 * changes can't be nested in files. A deleted field keeps its original instruction, which applies again if the deletion
 * is rejected.
 */
function settled(runs: readonly TypedElement[], isDeleted: boolean): readonly TypedElement[] {
  const added = runs.filter(({ __tag }) => __tag === "ins" || __tag === "moveTo");
  const removed = runs.filter(({ __tag }) => __tag === "del" || __tag === "moveFrom");
  const dropped = isDeleted && removed.length ? added : added.length ? removed : [];
  const contentOf = (run: TypedElement): readonly TypedElement[] =>
    revisionTags.has(run.__tag!) ? run.children! : [run];
  return runs.filter((run) => !dropped.includes(run)).flatMap(contentOf);
}

/** Writes the end marker of a field, unless its start marker was deleted. */
export function complexFieldEndToOoxml(end: ComplexFieldEnd, context: ExportContext): TypedElement[] {
  const { start, unsupported } = end;
  const read: TypedElement[] | undefined = unsupported.__runs;
  if (!start) return read ?? [];
  const field = start as FieldLockNode;
  if (!field.isAlive) return [];
  const buffer = needsEmptyRun(field) ? [writeRun([], undefined)] : [];
  if (fieldElement(field)) return [{ __ends: field }, ...buffer];
  const run = read?.[0] ?? writeRun(fieldMark("end"), writeFormatting(field, context));
  return [{ ...run, children: [{ ...run.children![0], _id: savedIdOf(end) }] }, ...buffer];
}

/**
 * LibreOffice can't open a file if a field with a page or column break is directly followed by a revision. An
 * empty run in between prevents that, and is dropped when the file is read.
 */
function needsEmptyRun(field: FieldLockNode): boolean {
  const { end, parent } = field;
  if (end.parent !== parent || end.ins || end.del) return false;
  const hasBreak = [...nodesBetween(field, end)].some(
    (node) => BreakIdentity.is(node) && (node.type === "page" || node.type === "column"),
  );
  return hasBreak && [...nodesBetween(end, parent!.tail!)].some(({ ins, del }) => ins || del);
}

function retag(this: Readonly<Record<string, string>>, child: TypedElement): TypedElement {
  const tag = this[child.__tag!];
  return tag ? { ...child, __tag: tag } : child;
}

function hasResult(runs: readonly TypedElement[]): boolean {
  return runs.at(-1)!.children?.at(-1)?.fldCharType === "separate";
}

/** Creates the runs from the start of a field to the start of its result. */
function writeInstruction(field: FieldLockNode, context: ExportContext): TypedElement[] {
  const rPr = writeFormatting(field, context);
  const run = (pieces: readonly string[], tag = "instrText") =>
    writeRun(
      pieces.map((content) => ({ __type: "w:CT_Text", __tag: tag, space: "preserve", content })),
      rPr,
    );
  let instruction: TypedElement[];
  const { change } = revisionsToWrite(field);
  if (ComplexFieldHyperlinkIdentity.is(field) && change) {
    const [original, changed] = field.trackedInstructions;
    const { author, date } = change;
    const ins = writeRunRevisionWrapper(InsRevisionNode.new({ author, date }), context);
    const del = writeRunRevisionWrapper(DelRevisionNode.new({ author, date }), context);
    ins.children!.push(run([changed]));
    del.children!.push(run([original], "delInstrText"));
    instruction = [ins, del];
  } else instruction = [run(field.instrText)];
  return [writeRun(fieldMark("begin"), rPr), ...instruction, writeRun(fieldMark("separate"), rPr)];
}

/** Returns the formatting that the field had in the file, or else that of its result. */
function writeFormatting(field: FieldLockNode, context: ExportContext): unknown {
  const read: TypedElement | undefined = field.unsupported.__runs?.[0];
  if (read) return read.rPr;
  for (const node of nodesBetween(field, field.end)) {
    if (TextIdentity.is(node)) return writeRunStyles(node, "w:CT_RPr", context);
  }
  return undefined;
}

function fieldMark(fldCharType: "begin" | "separate" | "end"): TypedElement {
  return { __type: "w:CT_FldChar", __tag: "fldChar", fldCharType };
}

function writeRun(content: TypedElement | TypedElement[], rPr: unknown): TypedElement {
  return { __type: "w:CT_R", __tag: "r", rPr, children: Array.isArray(content) ? content : [content] };
}

/**
 * Returns the empty element for a field that was stored as a single element around its result. Returns `undefined` if
 * the field must be written with markers, because such an element can't be inserted, deleted or continued in another
 * paragraph.
 */
function fieldElement(field: FieldLockNode): TypedElement | undefined {
  const { unsupported, end, parent, fldLock, dirty } = field;
  const read: TypedElement | undefined = unsupported.__element;
  if (!read || end.parent !== parent || [field.ins, field.del, field.change, end.ins, end.del].some(Boolean)) {
    return undefined;
  }
  const element = { ...read, children: [], __begins: field };
  if (read.__tag === "fldSimple") {
    const isSame = isSameInstruction(field, { pieces: [String(read.instr ?? "")], hasFields: false });
    return { ...element, instr: isSame ? read.instr : field.instrText.join(""), fldLock, dirty };
  }
  if (!ComplexFieldHyperlinkIdentity.is(field)) return undefined;
  const { link, id, anchor, tooltip, tgtFrame, docLocation, history } = field;
  // A target that was set after reading the file has no relationship.
  if (link !== field.currentRels?.get(id)?.target) return undefined;
  return { ...element, id, anchor, tooltip, tgtFrame, docLocation, history };
}
