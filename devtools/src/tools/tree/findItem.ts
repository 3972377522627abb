import { DocumentIdentity, findHeaderFooterOwner, type ModelNode, modelNodeRegistry } from "@zorvy/zizove";
import type { TreeItem } from "./TreeItem.ts";

/** Finds what an id names in the tree: a node, or what a relationship of the document leads to. */
export function findItem(root: TreeItem, id: string): TreeItem | undefined {
  const node = findNode(root, id);
  if (!node?.hasRoot || node.root !== root.subject) return undefined;
  let item = root;
  for (const owner of ownersOf(node)) {
    item = item.children.find(({ subject }) => subject === owner) ?? item;
  }
  return item.subject === node ? item : undefined;
}

/** Whether an id names something, without looking for its place. */
export function findNode({ subject }: TreeItem, id: string): ModelNode | undefined {
  return modelNodeRegistry.get(id) ?? (DocumentIdentity.is(subject) ? subject.rels.get(id)?.content : undefined);
}

/** What a node is a part of, from the outermost on, and the node. Headers and footers count as parts of their sections. */
function ownersOf(node: ModelNode): ModelNode[] {
  const owner = findHeaderFooterOwner(node)?.section ?? node.owner;
  return owner ? [...ownersOf(owner), node] : [];
}
