import type { TypedElement } from "@zorvy/xsd-types";
import type { ModelTreeNode } from "../../common/ModelTreeNode.ts";

/**
 * Keeps a mark of another program's proofreading with the node that it stands before: there are too many of them for
 * nodes of their own.
 */
export function readProofingMark(element: TypedElement, paragraph: ModelTreeNode): void {
  const next = paragraph.head!.nextSibling!;
  next.unsupported = { ...next.unsupported, __before: [element, ...proofingMarksBefore(next)] };
}

export function proofingMarksBefore(node: ModelTreeNode): readonly TypedElement[] {
  return node.unsupported.__before ?? none;
}

const none: readonly TypedElement[] = [];

/** Where another program last ended a page. It is out of date with the first change. */
export function dropPageEnd(): undefined {
  return undefined;
}
