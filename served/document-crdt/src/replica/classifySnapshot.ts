/*
 * Reduces a snapshot to the few properties by which a replica treats its node, and tells whether a
 * value is the root of a story. Both look up the class by type name and test its ancestry, so
 * subclasses count like their base.
 */
import { isPlainObject, VError } from "@zorvy/utils";
import {
  AnchorEndNode,
  AnchorNode,
  BookmarkEndIdentity,
  BookmarkIdentity,
  findNodeType,
  LocalRootNode,
  ModelTreeNode,
  ParagraphIdentity,
  SectionIdentity,
  type Snapshot,
  TableCellIdentity,
  TableRowIdentity,
  TextIdentity,
} from "@zorvy/zizove";

/** The properties of a node that a replica needs. */
export type NodeKind = {
  readonly typeName?: string;
  readonly isLeaf: boolean;
  readonly isText: boolean;
  readonly text: string;
  /**
   * This flag and those below are left out where they don't hold, so they are `undefined` and not
   * `false`.
   */
  readonly isMark?: boolean;
  readonly isEnd?: boolean;
  readonly isNeeded?: boolean;
  readonly goesAlone?: boolean;
};

const needed = namesOf(SectionIdentity, ParagraphIdentity, TableRowIdentity, TableCellIdentity);

const unknown: NodeKind = { isLeaf: false, isText: false, text: "" };

/**
 * Values without a type name, such as the data of a split, come out as `unknown`, whereas a name
 * that has no tree node class throws.
 */
export function classifySnapshot(snapshot: unknown): NodeKind {
  if (!isPlainObject(snapshot) || typeof snapshot._typeName !== "string") return unknown;
  const { _typeName: name, value } = snapshot as Snapshot;
  const Class = findNodeType(name);
  if (!isKindOf(Class, ModelTreeNode)) throw new VError(`Node ${name} is not a TreeNode`);
  if (name === TextIdentity._typeName)
    return { ...unknown, typeName: name, isLeaf: true, isText: true, text: value ?? "" };
  const isEnd = isKindOf(Class, AnchorEndNode) || name === BookmarkEndIdentity._typeName;
  // Each end is a mark too, so whoever tests `isMark` gets both sides of a range.
  const isMark = isEnd || isKindOf(Class, AnchorNode) || name === BookmarkIdentity._typeName;
  return {
    ...unknown,
    typeName: name,
    isLeaf: (Class as unknown as typeof ModelTreeNode).isLeaf,
    ...(isMark && { isMark }),
    ...(isEnd && { isEnd }),
    ...(needed.has(name) && { isNeeded: true }),
    ...(name === TableRowIdentity._typeName && { goesAlone: true }),
  };
}

/** Whether a value is a complete header, footer, comment or other story outside the body. */
export function isStory(value: unknown): value is Snapshot {
  return (
    isPlainObject(value) &&
    !value.__primitive &&
    typeof value._id === "string" &&
    isKindOf(findNodeType(String(value._typeName)), LocalRootNode)
  );
}

function namesOf(...identities: readonly { readonly _typeName: string }[]): ReadonlySet<string> {
  return new Set(identities.map(({ _typeName }) => _typeName));
}

function isKindOf(Class: unknown, Base: abstract new (...args: any[]) => ModelTreeNode): boolean {
  // `Base.prototype` is no instance of `Base`, hence the comparison in front. An `undefined` class
  // gives `false` here and doesn't throw.
  return Class === Base || (Class as typeof ModelTreeNode | undefined)?.prototype instanceof Base;
}
