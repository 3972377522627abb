import type { TypedElement } from "@zorvy/xsd-types";
import { ComplexFieldHyperlinkIdentity } from "../../../common/identities.ts";
import type { FieldLockNode } from "../FieldLockNode.ts";
import { isSameInstruction } from "./isSameInstruction.ts";

/**
 * The element around the result that a link or a simple field was in the file, still empty. Nothing when it has to be
 * written with marks: an element can't be inserted or deleted, nor go on in the next paragraph.
 */
export function fieldElement(field: FieldLockNode): TypedElement | undefined {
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
  // The target that the link has got since then has no relationship.
  if (link !== field.currentRels?.get(id)?.target) return undefined;
  return { ...element, id, anchor, tooltip, tgtFrame, docLocation, history };
}
