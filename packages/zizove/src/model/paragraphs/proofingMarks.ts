import type { TypedElement } from "@zorvy/xsd-types";
import type { ModelTreeNode } from "../../common/ModelTreeNode.ts";

/**
 * Stores a proofing mark of another program in the node after it, because there are too many marks for separate nodes.
 */
export function readProofingMark(element: TypedElement, paragraph: ModelTreeNode): void {
  const next = paragraph.head!.nextSibling!;
  next.unsupported = { ...next.unsupported, __before: [element, ...proofingMarksBefore(next)] };
}

export function proofingMarksBefore(node: ModelTreeNode): readonly TypedElement[] {
  return node.unsupported.__before ?? none;
}

const none: readonly TypedElement[] = [];

/**
 * Drops the position of a page break from the last layout in another program, which is outdated after the first edit.
 */
export function dropLastRenderedPageBreak(): undefined {
  return undefined;
}
