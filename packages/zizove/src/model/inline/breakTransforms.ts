import type { Typed, TypedElement } from "@zorvy/xsd-types";
import { savedIdOf } from "../../elements/savedIdOf.ts";
import { BreakNode, type BreakType } from "./BreakNode.ts";

/** Reads a line, column or page break. A `cr` element is a line break, too. */
export function readBreak({ __type, __tag, __prefix, _id, type, clear, ...rest }: Typed<"w:CT_Br">): BreakNode {
  const node = new BreakNode(_id);
  node.unsupported = rest;
  node.type = type as BreakType | undefined;
  node.clear = clear;
  return node;
}

export function writeBreak(node: BreakNode): TypedElement {
  const { type, clear, unsupported } = node;
  return { ...unsupported, __type: "w:CT_Br", __tag: "br", _id: savedIdOf(node), type, clear };
}
