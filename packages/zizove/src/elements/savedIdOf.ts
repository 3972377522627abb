import type { ModelTreeNode } from "../common/ModelTreeNode.ts";

/**
 * Returns the id that identifies the node when the file is opened again, or `undefined` if the id has never been used.
 */
export function savedIdOf(node: ModelTreeNode): string | undefined {
  return node.hasId ? node._id : undefined;
}
