import { idGenerator } from "@zorvy/signals";
import { isPlainObject, isUnsafeKey } from "@zorvy/utils";
import { AnchorEndNode, AnchorNode } from "./AnchorNode.ts";
import { Collection } from "./Collection.ts";
import { type DataPath, defaultValueOf } from "./dataPaths.ts";
import {
  BookmarkEndIdentity,
  BookmarkIdentity,
  DocumentIdentity,
  ParagraphIdentity,
  SectionIdentity,
  TableCellIdentity,
  TableIdentity,
  TableRowIdentity,
} from "./identities.ts";
import { isValidUnsupportedData, isValidUnsupportedValue } from "./isValidUnsupportedData.ts";
import { ModelNode } from "./ModelNode.ts";
import { ModelTreeNode } from "./ModelTreeNode.ts";
import { declaredType, memberTraits } from "./members.ts";
import { findNodeType, nodeTypesOf } from "./nodeTypes.ts";
import type { Snapshot } from "./SnapshotOptions.ts";
import { matchesType, typeAtPath, type ValueType } from "./valueTypes.ts";

/** The type of a member. */
type MemberType =
  | { readonly kind: "value"; readonly type: ValueType }
  | { readonly kind: "node"; readonly Class: Function; readonly isNeeded: boolean }
  | { readonly kind: "entries"; readonly Class: Function | undefined };

/**
 * Whether data from another user is valid for a node of this class or of a derived one: all its values have the types
 * that the classes declare. Undeclared members are allowed, because a node only stores them.
 */
export function isValidNodeData(data: unknown, Class: Function = ModelTreeNode): data is Snapshot {
  const Own = isPlainObject(data) && typeOf(data, Class);
  if (!Own || !haveValidMembers(Own, data) || !hasRequiredMembers(Own, [], data)) return false;
  return !isSubclass(Own, ModelTreeNode) || isValidTree(Own as typeof ModelTreeNode, data);
}

function isValidTree(Class: typeof ModelTreeNode, { _id: id, head, tail, children = [] }: Snapshot): boolean {
  if (!canHaveId(Class, id) || !Array.isArray(children)) return false;
  if (Class.isLeaf) return !children.length;
  return (
    children.every((child) => isValidNodeData(child) && canHaveChild(Class, findNodeType(child._typeName))) &&
    haveValidMembers(Class.Head, head ?? {}) &&
    haveValidMembers(Class.Tail, tail ?? {})
  );
}

/**
 * Whether a node of this class can have this id. Ids of sentinels and end markers are reserved for these. Other copies
 * of the document would replace an invalid id, each with a different one.
 */
export function canHaveId(Class: Function | undefined, id: unknown): boolean {
  if (typeof id !== "string" || !idGenerator.ifMatched(id) || idGenerator.parentOfHeadOrTail(id) !== id) return false;
  return idGenerator.startOfEnd(id) === id || (Class !== undefined && isSubclass(Class, AnchorEndNode));
}

/** Returns the class of the node that `data` describes, or `undefined` if it isn't `Class` or derived from it. */
function typeOf(data: Snapshot, Class: Function): Function | undefined {
  const Own = findNodeType(data._typeName ?? (Class as typeof ModelNode)._typeName);
  return Own && isSubclass(Own, Class) ? Own : undefined;
}

function haveValidMembers(Class: Function, data: unknown): boolean {
  if (!isPlainObject(data) || "_ref" in data || "_refs" in data) return false;
  return Object.keys(data).every((key) => isValidEntry(Class, key, data[key]));
}

function isValidEntry(Class: Function, key: string, value: unknown): boolean {
  if (key === "unsupported") return isValidUnsupportedData(value);
  const held = findMemberType(Class, key);
  return !held || isValidMember(held, value);
}

/** Whether a value is valid for a whole member. */
function isValidMember(held: MemberType, value: unknown): boolean {
  switch (held.kind) {
    case "value":
      return matchesType(value, held.type);
    case "node":
      return (value ?? undefined) === undefined ? !held.isNeeded : isValidIn(held.Class, [], value);
    case "entries":
      return matchesType(value, {}) && Object.values(value ?? {}).every((entry) => isValidIn(held.Class, [], entry));
  }
}

/** Whether a value is valid at a path in nodes of this class. `undefined` and `null` remove the current value. */
export function isValidMemberValue(Class: Function, path: DataPath, value: unknown): boolean {
  if (path.length)
    return isValidAt(Class, path, value) && !path.some(isUnsafeKey) && hasRequiredMembers(Class, path, value);
  return isPlainObject(value) && Object.keys(value).every((name) => isValidMemberValue(Class, [name], value[name]));
}

/** Whether a value at a path contains everything that nodes of this class require there. */
function hasRequiredMembers(Class: Function, path: DataPath, value: unknown): boolean {
  return (Class as typeof ModelNode).needs.every((need) => {
    if (path.some((key, at) => key !== need[at])) return true;
    let needed: any = value;
    for (const key of need.slice(path.length)) needed = needed?.[key];
    return (needed ?? undefined) !== undefined;
  });
}

function isValidAt(Class: Function, [key = "", ...path]: DataPath, value: unknown): boolean {
  if (key === "unsupported") return isValidUnsupportedValue(path, value);
  const held = findMemberType(Class, key);
  if (!held || !path.length) return held !== undefined && isValidMember(held, value);
  switch (held.kind) {
    case "value": {
      const type = typeAtPath(held.type, path);
      return type !== undefined && matchesType(value, type);
    }
    case "node":
      return isValidIn(held.Class, path, value);
    case "entries": {
      const [, ...inner] = path;
      return (!inner.length && (value ?? undefined) === undefined) || isValidIn(held.Class, inner, value);
    }
  }
}

/**
 * Like `isValidMemberValue`, but also accepts nodes of derived classes. Without a class, the value must be a string.
 */
function isValidIn(Class: Function | undefined, path: DataPath, value: unknown): boolean {
  if (!Class) return !path.length && typeof value === "string";
  return path.length
    ? nodeTypesOf(Class).some((Own) => isValidMemberValue(Own, path, value))
    : isValidNodeData(value, Class);
}

/** Node types that have only one possible type of parent. These parents can't have other children. */
const parentTypes: Readonly<Record<string, string>> = {
  [SectionIdentity._typeName]: DocumentIdentity._typeName,
  [TableRowIdentity._typeName]: TableIdentity._typeName,
  [TableCellIdentity._typeName]: TableRowIdentity._typeName,
  NoteNode: "NotesNode",
  ShapeNode: "FigureNode",
};
const exclusiveParents = new Set(Object.values(parentTypes));

/** Whether nodes of one class can be children of nodes of another class. */
export function canHaveChild(Parent: typeof ModelTreeNode, Child: typeof ModelTreeNode): boolean {
  const [parent, child] = [Parent._typeName!, Child._typeName!];
  if (child in parentTypes || exclusiveParents.has(parent)) return parentTypes[child] === parent;
  // Roots of documents and of other texts, and sentinels.
  if (child === DocumentIdentity._typeName || "base" in Child.prototype || Child.prototype.isSentinel) return false;
  if (parent === ParagraphIdentity._typeName) return ![parent, TableIdentity._typeName].includes(child);
  return !Child.isLeaf || isPositionMarkerClass(Child);
}

/**
 * Whether nodes of this class only mark a position, most of them in pairs: bookmarks, and the start and end markers of
 * comments and fields.
 */
export function isPositionMarkerClass(Class: typeof ModelTreeNode): boolean {
  const kinds = [BookmarkIdentity._typeName, BookmarkEndIdentity._typeName];
  return kinds.includes(Class._typeName!) || isSubclass(Class, AnchorNode) || isSubclass(Class, AnchorEndNode);
}

const known = new Map<Function, Map<string, MemberType | undefined>>();

/** Returns `undefined` if there is no such member. */
function findMemberType(Class: Function, key: string): MemberType | undefined {
  let members = known.get(Class);
  if (!members) {
    members = new Map();
    known.set(Class, members);
  }
  if (!members.has(key)) members.set(key, findHeld(Class, key));
  return members.get(key);
}

function findHeld(Class: Function, key: string): MemberType | undefined {
  const traits = memberTraits(Class)[key];
  const type = declaredType(Class, key);
  if (!traits) return undefined;
  if (type) return { kind: "value", type };
  const first = defaultValueOf(Class, key);
  if (first instanceof Collection) return { kind: "entries", Class: first.classOf?.() };
  if (traits.holdsNode) {
    return { kind: "node", Class: traits.classOf?.() ?? ModelNode, isNeeded: first instanceof ModelNode };
  }
  return { kind: "value", type: typeof first as ValueType };
}

function isSubclass(Class: Function, Base: Function): boolean {
  return Class === Base || Class.prototype instanceof Base;
}
