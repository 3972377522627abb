/*
 * Prints a subtree recursively, two spaces deeper per level, with each call returning complete
 * lines.
 */
import type { ReplicaNode } from "./ReplicaNode.ts";
import type { TreeContent } from "./TreeContent.ts";

/** Returns a node with all its loaded content as indented lines, for debugging. */
export function prettyPrint(tree: TreeContent, node: ReplicaNode, indent = 0): string {
  const line = (text: string, depth = 0) => `${" ".repeat(indent + depth)}${text}\n`;
  if (node.isText) return line(`TextNode: ${node.id}`) + line(`'${tree.textOf(node.id)}'`, 2);
  if (!node.isTree) return line(`LeafNode: ${node.id}`);
  const children = [...node.children()].map((child) => prettyPrint(tree, child, indent + 2));
  // Head and tail are read even if there are no children, so a tree node without them throws here.
  // The children are already indented.
  const inside = [line(`HeadNode: ${node.head!.id}`, 2), ...children, line(`TailNode: ${node.tail!.id}`, 2)];
  return line(`ModelNode: ${node.id}`) + (node.hasChildren ? inside.join("") : "");
}
