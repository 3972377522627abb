import { ensureIdented, get, matchElementIdentity, type Typed, type TypedElement } from "@zorvy/xsd-types";
import { BreakNode } from "./BreakNode.ts";

/** Whether an element of a run ends a line, a column or a page. */
export function isBreakElement(element: TypedElement): boolean {
  return matchElementIdentity(element, get("w:CT_Br"), "br") || matchElementIdentity(element, get("w:CT_Empty"), "cr");
}

export function breakFromOoxml({ __type, __tag, ...payload }: TypedElement): BreakNode {
  return BreakNode.createFromPayload(payload);
}

export function breakToOoxml(node: BreakNode): Typed<"w:CT_Br"> {
  const { _id, type, clear, unsupported } = node;
  const element: Typed<"w:CT_Br"> = { ...unsupported, _id };
  if (type !== undefined) element.type = type;
  if (clear !== undefined) element.clear = clear;
  return ensureIdented(element, get("w:CT_Br"), "br");
}
