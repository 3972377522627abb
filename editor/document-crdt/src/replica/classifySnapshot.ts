import { isPlainObject, VError } from "@zorvy/utils";
import { findNodeType, LocalRootNode, ModelTreeNode, type Snapshot, TextIdentity } from "@zorvy/zizove";

/** What a replica has to know of a node to hold it. */
export type NodeKind = {
  readonly isLeaf: boolean;
  readonly isText: boolean;
  readonly text: string;
};

const unknown: NodeKind = { isLeaf: false, isText: false, text: "" };

export function classifySnapshot(snapshot: unknown): NodeKind {
  if (!isPlainObject(snapshot) || typeof snapshot._typeName !== "string") return unknown;
  const { _typeName: name, value } = snapshot as Snapshot;
  const Class = findNodeType(name);
  if (!isKindOf(Class, ModelTreeNode)) throw new VError(`Node ${name} is not a TreeNode`);
  if (name === TextIdentity._typeName) return { ...unknown, isLeaf: true, isText: true, text: value ?? "" };
  return { ...unknown, isLeaf: (Class as unknown as typeof ModelTreeNode).isLeaf };
}

/** Whether a value is the whole of a header, a footer, a comment, or of another story outside the body. */
export function isStory(value: unknown): value is Snapshot {
  return (
    isPlainObject(value) &&
    !value.__primitive &&
    typeof value._id === "string" &&
    isKindOf(findNodeType(String(value._typeName)), LocalRootNode)
  );
}

function isKindOf(Class: unknown, Base: abstract new (...args: any[]) => ModelTreeNode): boolean {
  return Class === Base || (Class as typeof ModelTreeNode | undefined)?.prototype instanceof Base;
}
