import { idGenerator } from "@zorvy/signals";
import { isPlainObject, isUnsafeKey } from "@zorvy/utils";
import { AnchorEndNode, AnchorNode } from "./AnchorNode.ts";
import { Collection } from "./Collection.ts";
import { type DataPath, firstValueOf } from "./dataPaths.ts";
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
import { isKeptAt, isKeptData } from "./isKeptData.ts";
import { ModelNode } from "./ModelNode.ts";
import { ModelTreeNode } from "./ModelTreeNode.ts";
import { declaredType, memberTraits } from "./members.ts";
import { findNodeType, nodeTypesOf } from "./nodeTypes.ts";
import type { Snapshot } from "./SnapshotOptions.ts";
import { isOfType, typeAt, type ValueType } from "./valueTypes.ts";

/** What the nodes of a class hold in one of their members. */
type Held =
  | { readonly kind: "value"; readonly type: ValueType }
  | { readonly kind: "node"; readonly Class: Function; readonly isNeeded: boolean }
  | { readonly kind: "entries"; readonly Class: Function | undefined };

/**
 * Whether a node can be made of data from elsewhere, of this class or of one that derives from it, so that all in it is
 * of the types that the classes declare. What they don't know doesn't matter: a node only keeps it.
 */
export function isSoundData(data: unknown, Class: Function = ModelTreeNode): data is Snapshot {
  const Own = isPlainObject(data) && typeOf(data, Class);
  if (!Own || !haveSoundMembers(Own, data) || !hasNeeds(Own, [], data)) return false;
  return !isKindOf(Own, ModelTreeNode) || isSoundTree(Own as typeof ModelTreeNode, data);
}

function isSoundTree(Class: typeof ModelTreeNode, { _id: id, head, tail, children = [] }: Snapshot): boolean {
  if (!canHaveId(Class, id) || !Array.isArray(children)) return false;
  if (Class.isLeaf) return !children.length;
  return (
    children.every((child) => isSoundData(child) && canHold(Class, findNodeType(child._typeName))) &&
    haveSoundMembers(Class.Head, head ?? {}) &&
    haveSoundMembers(Class.Tail, tail ?? {})
  );
}

/**
 * Whether an id can be that of a node of a class, as some name the ends of children and of ranges. Each copy of the
 * document would give the node another id if it were none.
 */
export function canHaveId(Class: Function | undefined, id: unknown): boolean {
  if (typeof id !== "string" || !idGenerator.ifMatched(id) || idGenerator.parentOfHeadOrTail(id) !== id) return false;
  return idGenerator.startOfEnd(id) === id || (Class !== undefined && isKindOf(Class, AnchorEndNode));
}

/** The class that a node of the data has. Nothing unless it is of the given one, or derives from it. */
function typeOf(data: Snapshot, Class: Function): Function | undefined {
  const Own = findNodeType(data._typeName ?? (Class as typeof ModelNode)._typeName);
  return Own && isKindOf(Own, Class) ? Own : undefined;
}

function haveSoundMembers(Class: Function, data: unknown): boolean {
  if (!isPlainObject(data) || "_ref" in data || "_refs" in data) return false;
  return Object.keys(data).every((key) => isSoundEntry(Class, key, data[key]));
}

function isSoundEntry(Class: Function, key: string, value: unknown): boolean {
  if (key === "unsupported") return isKeptData(value);
  const held = heldIn(Class, key);
  return !held || isSoundMember(held, value);
}

/** Whether a value can be all that a member holds. */
function isSoundMember(held: Held, value: unknown): boolean {
  switch (held.kind) {
    case "value":
      return isOfType(value, held.type);
    case "node":
      return (value ?? undefined) === undefined ? !held.isNeeded : isSoundIn(held.Class, [], value);
    case "entries":
      return isOfType(value, {}) && Object.values(value ?? {}).every((entry) => isSoundIn(held.Class, [], entry));
  }
}

/**
 * Whether a value can take the place of what is at a path in the nodes of a class. Nothing, undefined or null, removes
 * that.
 */
export function isSoundValue(Class: Function, path: DataPath, value: unknown): boolean {
  if (path.length) return isSoundAt(Class, path, value) && !path.some(isUnsafeKey) && hasNeeds(Class, path, value);
  return isPlainObject(value) && Object.keys(value).every((name) => isSoundValue(Class, [name], value[name]));
}

/** Whether a value at a path has all that the nodes of a class need there. */
function hasNeeds(Class: Function, path: DataPath, value: unknown): boolean {
  return (Class as typeof ModelNode).needs.every((need) => {
    if (path.some((key, at) => key !== need[at])) return true;
    let needed: any = value;
    for (const key of need.slice(path.length)) needed = needed?.[key];
    return (needed ?? undefined) !== undefined;
  });
}

function isSoundAt(Class: Function, [key = "", ...path]: DataPath, value: unknown): boolean {
  if (key === "unsupported") return isKeptAt(path, value);
  const held = heldIn(Class, key);
  if (!held || !path.length) return held !== undefined && isSoundMember(held, value);
  switch (held.kind) {
    case "value": {
      const type = typeAt(held.type, path);
      return type !== undefined && isOfType(value, type);
    }
    case "node":
      return isSoundIn(held.Class, path, value);
    case "entries": {
      const [, ...inner] = path;
      return (!inner.length && (value ?? undefined) === undefined) || isSoundIn(held.Class, inner, value);
    }
  }
}

/**
 * The same for a node of a class or of any that derives from it, as a member may hold either. Without a class, it is a
 * text.
 */
function isSoundIn(Class: Function | undefined, path: DataPath, value: unknown): boolean {
  if (!Class) return !path.length && typeof value === "string";
  return path.length ? nodeTypesOf(Class).some((Own) => isSoundValue(Own, path, value)) : isSoundData(value, Class);
}

/** What only stands in one kind of node, which holds nothing else. */
const holders: Readonly<Record<string, string>> = {
  [SectionIdentity._typeName]: DocumentIdentity._typeName,
  [TableRowIdentity._typeName]: TableIdentity._typeName,
  [TableCellIdentity._typeName]: TableRowIdentity._typeName,
  NoteNode: "NotesNode",
  ShapeNode: "FigureNode",
};
const onlyHolders = new Set(Object.values(holders));

/** Whether nodes of one class can stand among the children of those of another. */
export function canHold(Parent: typeof ModelTreeNode, Child: typeof ModelTreeNode): boolean {
  const [parent, child] = [Parent._typeName!, Child._typeName!];
  if (child in holders || onlyHolders.has(parent)) return holders[child] === parent;
  // The roots of documents and stories, and the ends of children.
  if (child === DocumentIdentity._typeName || "base" in Child.prototype || Child.prototype.isSentinel) return false;
  if (parent === ParagraphIdentity._typeName) return ![parent, TableIdentity._typeName].includes(child);
  return !Child.isLeaf || marksPlace(Child);
}

/**
 * Whether nodes of a class only mark a place, most of them together with a partner: bookmarks, and the ends of comments
 * and fields.
 */
export function marksPlace(Class: typeof ModelTreeNode): boolean {
  const kinds = [BookmarkIdentity._typeName, BookmarkEndIdentity._typeName];
  return kinds.includes(Class._typeName!) || isKindOf(Class, AnchorNode) || isKindOf(Class, AnchorEndNode);
}

const known = new Map<Function, Map<string, Held | undefined>>();

/** Nothing for what is no member. */
function heldIn(Class: Function, key: string): Held | undefined {
  let members = known.get(Class);
  if (!members) {
    members = new Map();
    known.set(Class, members);
  }
  if (!members.has(key)) members.set(key, findHeld(Class, key));
  return members.get(key);
}

function findHeld(Class: Function, key: string): Held | undefined {
  const traits = memberTraits(Class)[key];
  const type = declaredType(Class, key);
  if (!traits) return undefined;
  if (type) return { kind: "value", type };
  const first = firstValueOf(Class, key);
  if (first instanceof Collection) return { kind: "entries", Class: first.classOf?.() };
  if (traits.holdsNode) {
    return { kind: "node", Class: traits.classOf?.() ?? ModelNode, isNeeded: first instanceof ModelNode };
  }
  return { kind: "value", type: typeof first as ValueType };
}

function isKindOf(Class: Function, Base: Function): boolean {
  return Class === Base || Class.prototype instanceof Base;
}
