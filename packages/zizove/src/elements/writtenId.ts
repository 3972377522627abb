import type { ModelTreeNode } from "../common/ModelTreeNode.ts";

/** The id under which a node is known again when the file is opened next; nothing while nobody has asked for one. */
export function writtenId(node: ModelTreeNode): string | undefined {
  return node.hasId ? node._id : undefined;
}
